/*
 * Builds a shop's catalogue as plain data: option groups first, then eight categories with their
 * products. Each group is built once and kept in a constant, so products that offer the same
 * choice name the same group, as Cappuccino, Latte Macchiato and Chai Latte do with milk. The
 * builders take short tuples and detail objects, and a last step numbers the categories by their
 * place. The two exports belong together, since the products in one use the groups listed in the
 * other. The German texts double as the keys by which names.ts finds translations, so a changed
 * spelling needs the same change there.
 */
import { type Category, category, type Details, ean, group, product } from './product.ts';
import { standardRate } from './taxRates.ts';

/**
 * Each pair is an option's name and its surcharge in hundredths of a franc, the unit of the
 * product prices: Hafermilch adds 50 to a Cappuccino of 540, which makes 590. Vollmilch stands at
 * 0 so that the ordinary case is a named option too. Without a third argument, the selection rules
 * are the defaults of group().
 */
const milk = group('Milch', [
  ['Vollmilch', 0],
  ['Laktosefrei', 50],
  ['Hafermilch', 50],
]);
/**
 * Up to two of the three syrups may be combined. Two of them come to 160 at the listed amounts,
 * which takes a Latte Macchiato from 620 to 780. Neither isRequired nor minChoices is given, so
 * nothing here obliges a guest to take one.
 */
const syrup = group(
  'Sirup',
  [
    ['Vanille', 80],
    ['Karamell', 80],
    ['Haselnuss', 80],
  ],
  { selectionType: 'MULTI_SELECT', maxChoices: 2 },
);
/**
 * A tea can't be prepared without knowing its kind, so one choice is demanded, and isRequired and
 * minChoices have to agree on that. All five kinds cost nothing extra, which leaves the price to
 * the variant of the Tee: 480 for the Tasse, 680 for the Kännchen.
 */
const teaKind = group(
  'Teesorte',
  [
    ['Schwarztee', 0],
    ['Grüntee', 0],
    ['Pfefferminze', 0],
    ['Verveine', 0],
    ['Hagebutten', 0],
  ],
  { isRequired: true, minChoices: 1 },
);
/**
 * The limits have to fit each other and the list: at least 1, at most 3, out of four options. The
 * one obligatory side is matched by the one included choice, so the amounts matter from the second
 * side on. With fewer than three options left, maxChoices could no longer be reached.
 */
const sides = group(
  'Beilagen',
  [
    ['Blattsalat', 250],
    ['Gemüse', 250],
    ['Rösti', 300],
    ['Apfelmus', 200],
  ],
  { selectionType: 'MULTI_SELECT', isRequired: true, minChoices: 1, maxChoices: 3, includedChoices: 1 },
);
/**
 * A guest takes at least two spreads and may take all four. includedChoices equals minChoices, so
 * the obligatory pair is covered by the plate's 1650 and the listed amounts concern the third and
 * fourth. Keep at least two options here, or minChoices could not be met.
 */
const spreads = group(
  'Aufstrich',
  [
    ['Butter', 100],
    ['Konfitüre', 120],
    ['Honig', 150],
    ['Frischkäse', 180],
  ],
  { selectionType: 'MULTI_SELECT', isRequired: true, minChoices: 2, maxChoices: 4, includedChoices: 2 },
);
/**
 * Going without is an option of its own, so a declined dressing can be told apart from a question
 * nobody answered. All three stand at 0, and the Blattsalat mit Ei stays at 950 whichever is
 * picked.
 */
const dressing = group('Sauce', [
  ['Französisch', 0],
  ['Italienisch', 0],
  ['Ohne Sauce', 0],
]);

/**
 * The grind is an option group and not a set of variants because it changes neither price nor
 * barcode: Kaffeebohnen has one price, 1350, and one ean(406) for all three. Variants, as on
 * Konfitüre, carry a price and a code each.
 */
const grind = group('Mahlgrad', [
  ['Ganze Bohnen', 0],
  ['Espressokanne', 0],
  ['Filter', 0],
]);
/**
 * Holds the seven groups built above. A new group that a product uses has to be added here as
 * well, or the product would refer to a group that this list doesn't contain.
 */
export const optionGroups = [milk, syrup, teaKind, sides, spreads, dressing, grind];

/**
 * Keeps the three details that go together on an alcoholic drink from being set one without the
 * other. Callers spread the result first in their own details, so a key written after it would
 * win. alcohol(18) on Kafi Luz gives isAlcoholic true, requiredAge 18 and the standard rate; beer
 * and wine pass 16.
 */
const alcohol = (requiredAge: number): Details => ({ isAlcoholic: true, requiredAge, taxRate: standardRate });

/**
 * The closing map writes sortOrder after the spread, so the array position wins: Heissgetränke
 * gets 0 and Geschenke 7, and moving a block renumbers the rest. Within the entries, a first
 * variant repeats the product's own price (Tee 480, Tasse 480), products with openPrice carry 0,
 * and no number passed to ean() occurs twice. A category's second argument and a product's picture
 * both name a product id, so a renamed id has to be followed there too. Only the two drinks
 * categories pass true at the end.
 */
export const menu: Category[] = [
  category(
    'Heissgetränke',
    'cappuccino',
    [
      product('espresso', 'Espresso', 450, { diet: 'vegan' }),
      product('ristretto', 'Ristretto', 450, { picture: 'espresso', diet: 'vegan' }),
      product('cafe-creme', 'Café Crème', 480, { contains: 'milk', diet: 'vegetarian' }),
      product('schale', 'Schale', 520, { contains: 'milk', diet: 'vegetarian' }),
      product('cappuccino', 'Cappuccino', 540, {
        groups: [milk],
        contains: 'milk',
        diet: 'vegetarian',
        nutrition: [110, 6, 6, 9],
      }),
      product('latte-macchiato', 'Latte Macchiato', 620, {
        addons: [['Extra Espresso', 120]],
        groups: [milk, syrup],
        contains: 'milk',
        diet: 'vegetarian',
        nutrition: [160, 9, 8, 13],
      }),
      product('chai-latte', 'Chai Latte', 640, {
        picture: 'schale',
        groups: [milk],
        contains: 'milk',
        diet: 'vegetarian',
      }),
      product('tee', 'Tee', 480, {
        variants: [
          ['Tasse', 480],
          ['Kännchen', 680],
        ],
        groups: [teaKind],
        diet: 'vegan',
      }),
      product('heisse-schokolade', 'Heisse Schokolade', 550, {
        addons: [['Schlagrahm', 100]],
        contains: 'milk soybeans',
        diet: 'vegetarian',
        nutrition: [240, 9, 9, 30],
      }),
      product('kafi-luz', 'Kafi Luz', 780, { ...alcohol(18), description: 'Mit Träsch, 2 cl' }),
    ],
    true,
  ),
  category(
    'Kaltgetränke',
    'orangensaft',
    [
      product('mineralwasser', 'Mineralwasser', 450, {
        variants: [
          ['3 dl', 450, ean(101)],
          ['5 dl', 550, ean(102)],
        ],
        diet: 'vegan',
      }),
      product('orangensaft', 'Orangensaft', 650, {
        description: 'Frisch gepresst, 2 dl',
        diet: 'vegan',
        nutrition: [90, 1, 0, 20],
      }),
      product('eistee', 'Eistee', 490, { description: 'Hausgemacht, 3 dl', diet: 'vegan' }),
      product('apfelschorle', 'Apfelschorle', 490, { ean: ean(103), diet: 'vegan' }),
      product('suessmost', 'Süssmost', 480, {
        description: 'Von Thurgauer Äpfeln, 3 dl',
        ean: ean(104),
        diet: 'vegan',
      }),
      product('lagerbier', 'Lagerbier', 580, {
        ...alcohol(16),
        description: 'Flasche, 3.3 dl',
        ean: ean(105),
        contains: 'gluten',
      }),
      product('weisswein', 'Weisswein', 680, { ...alcohol(16), description: 'Chasselas, 1 dl', contains: 'sulphites' }),
    ],
    true,
  ),
  category('Backwaren', 'buttergipfel', [
    product('buttergipfel', 'Buttergipfel', 180, {
      contains: 'gluten milk eggs',
      diet: 'vegetarian',
      nutrition: [230, 4, 13, 24],
    }),
    product('nussgipfel', 'Nussgipfel', 380, {
      contains: 'gluten milk eggs nuts',
      diet: 'vegetarian',
      nutrition: [420, 7, 22, 48],
    }),
    product('mandelgipfel', 'Mandelgipfel', 420, {
      picture: 'nussgipfel',
      contains: 'gluten milk eggs nuts',
      diet: 'vegetarian',
    }),
    product('schoggibroetli', 'Schoggibrötli', 260, { contains: 'gluten milk soybeans', diet: 'vegetarian' }),
    product('laugenbrezel', 'Laugenbrezel', 260, { contains: 'gluten milk', diet: 'vegetarian' }),
    product('weggli', 'Weggli', 120, { contains: 'gluten milk', diet: 'vegetarian' }),
    product('buerli', 'Bürli', 140, { contains: 'gluten', diet: 'vegan' }),
    product('butterzopf', 'Butterzopf', 650, {
      variants: [
        ['500 g', 650, ean(201)],
        ['1 kg', 1200, ean(202)],
      ],
      contains: 'gluten milk eggs',
      diet: 'vegetarian',
    }),
    product('ruchbrot', 'Ruchbrot', 420, { description: '500 g', ean: ean(203), contains: 'gluten', diet: 'vegan' }),
    product('vollkornbrot', 'Vollkornbrot', 480, {
      picture: 'ruchbrot',
      description: '500 g',
      ean: ean(204),
      contains: 'gluten sesame',
      diet: 'vegan',
    }),
    product('holzofenbrot', 'Holzofenbrot', 980, {
      description: 'Vom grossen Laib, nach Gewicht',
      unit: 'kg',
      contains: 'gluten',
      diet: 'vegan',
    }),
  ]),
  category('Torten & Kuchen', 'rueeblitorte', [
    product('rueeblitorte', 'Rüeblitorte', 680, {
      contains: 'eggs nuts',
      diet: 'vegetarian',
      nutrition: [360, 7, 20, 38],
    }),
    product('schwarzwaeldertorte', 'Schwarzwäldertorte', 720, {
      description: 'Enthält Kirsch',
      contains: 'gluten milk eggs',
    }),
    product('cremeschnitte', 'Cremeschnitte', 550, { contains: 'gluten milk eggs', diet: 'vegetarian' }),
    product('apfelwaehe', 'Apfelwähe', 580, { contains: 'gluten milk eggs', diet: 'vegetarian' }),
    product('zitronencake', 'Zitronencake', 480, { contains: 'gluten milk eggs', diet: 'vegetarian' }),
    product('engadiner-nusstorte', 'Engadiner Nusstorte', 2450, {
      description: 'Ganze Torte, 450 g',
      ean: ean(301),
      contains: 'gluten milk eggs nuts',
      diet: 'vegetarian',
    }),
    product('geburtstagstorte', 'Geburtstagstorte', 0, {
      openPrice: true,
      serviceFields: [
        { key: 'abholung', label: 'Abholung', type: 'text', required: true },
        { key: 'personen', label: 'Personen', type: 'number', required: true },
        {
          key: 'fuellung',
          label: 'Füllung',
          type: 'select',
          options: ['Schokolade', 'Himbeer', 'Zitrone'],
          required: true,
        },
        { key: 'aufschrift', label: 'Aufschrift', type: 'text', required: false },
      ],
    }),
  ]),
  category('Sandwiches & Salate', 'schinkensandwich', [
    product('schinkensandwich', 'Schinkensandwich', 850, {
      addons: [
        ['Käse', 150],
        ['Ei', 120],
      ],
      contains: 'gluten milk mustard',
    }),
    product('kaesesandwich', 'Käsesandwich', 790, { contains: 'gluten milk', diet: 'vegetarian' }),
    product('thonbroetli', 'Thonbrötli', 820, { contains: 'gluten fish eggs mustard' }),
    product('eibroetli', 'Eibrötli', 690, {
      picture: 'thonbroetli',
      contains: 'gluten eggs milk mustard',
      diet: 'vegetarian',
    }),
    product('lachsbagel', 'Lachsbagel', 1150, { contains: 'gluten fish milk sesame' }),
    product('pouletwrap', 'Poulet-Wrap', 1050, { contains: 'gluten milk' }),
    product('blattsalat-mit-ei', 'Blattsalat mit Ei', 950, {
      groups: [dressing],
      contains: 'eggs mustard',
      diet: 'vegetarian glutenfree',
    }),
    product('salatbuffet', 'Salatbuffet', 3200, {
      picture: 'blattsalat-mit-ei',

      description: 'Nach Gewicht, ohne Schale gewogen',
      unit: 'kg',
      contains: 'eggs milk mustard celery',
    }),
  ]),
  category('Warme Küche', 'pizza-margherita', [
    product('tagessuppe', 'Tagessuppe', 750, {
      description: 'Mit Brot',
      contains: 'gluten celery milk',
      diet: 'vegetarian',
    }),
    product('kaesewaehe', 'Käsewähe', 850, { contains: 'gluten milk eggs', diet: 'vegetarian' }),
    product('aelplermagronen', 'Älplermagronen', 1850, {
      groups: [sides],
      contains: 'gluten milk eggs',
      diet: 'vegetarian',
    }),
    product('pizza-margherita', 'Pizza Margherita', 1750, {
      addons: [
        ['Oliven', 150],
        ['Rucola', 200],
        ['Büffelmozzarella', 350],
      ],
      contains: 'gluten milk',
      diet: 'vegetarian',
    }),
    product('pizza-prosciutto', 'Pizza Prosciutto', 1980, {
      picture: 'pizza-margherita',

      addons: [
        ['Oliven', 150],
        ['Rucola', 200],
      ],
      contains: 'gluten milk',
    }),
    product('zmorge-teller', 'Zmorge-Teller', 1650, {
      description: 'Zopf, Bürli, Käse und ein Ei',
      groups: [spreads],
      contains: 'gluten milk eggs',
      diet: 'vegetarian',
    }),
  ]),
  category('Käse & Feinkost', 'bergkaese', [
    product('bergkaese', 'Bergkäse', 3200, { unit: 'kg', contains: 'milk', diet: 'vegetarian' }),
    product('honig-aus-der-region', 'Honig aus der Region', 1450, {
      description: '500 g',
      ean: ean(401),
      eans: [ean(402)],
    }),
    product('konfituere', 'Konfitüre', 890, {
      variants: [
        ['Erdbeer', 890, ean(403)],
        ['Aprikose', 890, ean(404)],
        ['Zwetschge', 890, ean(405)],
      ],
      diet: 'vegan',
    }),
    product('kaffeebohnen', 'Kaffeebohnen', 1350, {
      description: 'Hausröstung, 250 g',
      ean: ean(406),
      groups: [grind],
      diet: 'vegan',
    }),
    product('rapsoel', 'Rapsöl offen', 1900, {
      description: 'In die eigene Flasche abgefüllt',
      unit: 'l',
      diet: 'vegan',
    }),
    product('pralinen', 'Pralinen', 1950, {
      description: '12 Stück',
      ean: ean(407),
      contains: 'milk nuts soybeans',
      diet: 'vegetarian',
    }),
  ]),
  category('Geschenke', 'geschenkkorb', [
    product('keramiktasse', 'Keramiktasse', 1690, { taxRate: standardRate, ean: ean(501) }),
    product('geschenkkorb', 'Geschenkkorb', 0, { openPrice: true }),
    product('geschenkband', 'Geschenkband', 180, { taxRate: standardRate, unit: 'm' }),
    product('espressomaschine', 'Espressomaschine', 64900, {
      taxRate: standardRate,
      requiresSerial: true,
      warranty: '2 Jahre Garantie',
      ean: ean(502),
    }),
    product('alte-kaffeemuehle', 'Alte Kaffeemühle', 8500, {
      description: 'Gebraucht, Einzelstück',
      taxRate: standardRate,
      marginScheme: true,
      purchaseCostCents: 4000,
    }),
  ]),
].map((each, sortOrder) => ({ ...each, sortOrder }));
