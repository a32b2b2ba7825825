export const location = {
  id: 'sonnegg',
  name: 'Bäckerei-Café Sonnegg',
  address: 'Marktgasse 12, 8400 Winterthur',
  phone: '+41 52 555 01 20',
  vatNumber: 'CHE-123.456.788 MWST',
};

/** The bakery's two cafés. This shop is the first one. */
export const branches = [
  { id: location.id, name: 'Marktgasse' },
  { id: 'sonnegg-bahnhof', name: 'Bahnhofplatz' },
];

/** Under which the screen that faces the guests is shown. */
export const displayToken = 'theke';
