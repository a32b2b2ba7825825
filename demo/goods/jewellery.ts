import { type Category, category, type Details, ean, product } from './product.ts';
import { standardRate } from './taxRates.ts';

const piece = (id: string, name: string, priceCents: number, details: Details = {}) =>
  product(id, name, priceCents, { taxRate: standardRate, ...details });

/** What the shop sells while it is a jeweller's. */
export const jewellery: Category[] = [
  category('Ringe', 'trauring', [
    piece('trauring-gelbgold', 'Trauring Gold', 128000, {
      description: 'Gelbgold 750, 5 mm breit',
      picture: 'trauring',
      variants: [
        ['Weite 52', 128000, ean(601)],
        ['Weite 56', 128000, ean(602)],
        ['Weite 60', 134000, ean(603)],
      ],
    }),
    piece('solitaerring', 'Solitärring Weissgold 750, 0.50 ct', 489000, { ean: ean(604) }),
  ]),
  category('Ketten', 'perlencollier', [
    piece('perlencollier', 'Perlencollier Akoya, 45 cm', 90000, { ean: ean(611) }),
    piece('panzerkette', 'Panzerkette Silber 925', 14500, { unit: 'm', ean: ean(612) }),
  ]),
  category('Ohrschmuck', 'creolen', [
    piece('creolen', 'Creolen Silber 30 mm', 8900, { ean: ean(621) }),
    piece('perlstecker', 'Perlstecker Gold 7 mm', 26500, { ean: ean(622) }),
  ]),
  category('Uhren', 'armbanduhr', [
    piece('armbanduhr', 'Armbanduhr Automatik Edelstahl, 42 mm', 189000, {
      requiresSerial: true,
      warranty: '2 Jahre Garantie',
      ean: ean(631),
    }),
    piece('uhrenarmband-schwarz', 'Uhrenarmband schwarz', 6900, {
      description: 'Kalbsleder, 20 mm',
      picture: 'uhrenarmband',
      ean: ean(632),
    }),
    piece('uhrenarmband-braun', 'Uhrenarmband braun', 6900, {
      description: 'Kalbsleder, 18 mm',
      picture: 'uhrenarmband',
      ean: ean(633),
    }),
    piece('knopfzelle', 'Knopfzelle SR626SW', 1200, { ean: ean(634) }),
  ]),
  category('Zubehör', 'schmucketui', [
    piece('manschettenknoepfe', 'Manschettenknöpfe Perlmutt', 15800, { ean: ean(641) }),
    piece('schmucketui', 'Schmucketui Samt, nachtblau', 1900, { ean: ean(642) }),
    piece('feingoldgranulat', 'Feingoldgranulat 999.9', 9900, { description: 'Preis für ein Gramm' }),
  ]),
].map((each, sortOrder) => ({ ...each, sortOrder }));
