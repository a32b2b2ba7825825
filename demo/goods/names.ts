/**
 * Translates the German texts of the catalogue by looking them up in a table written as plain
 * text. The table is cut into rows and cells once, when the module loads: the German text comes
 * first, and the other cells follow the order of this array, so a language's index here is also
 * its column. translateName looks up one text, while translateNames goes through a whole structure
 * and replaces the names and descriptions in it. Both hand back the German text when the table has
 * no answer. A new language therefore goes at the end of this array and as a last cell in the
 * rows.
 */
const languages = ['de', 'en', 'fr', 'it', 'tr'];

/** What is not listed has the same name everywhere. */
const names = `
Heissgetränke | Hot drinks | Boissons chaudes | Bevande calde | Sıcak içecekler
Schale | Milk coffee | Renversé | Caffellatte | Sütlü kahve
Milch | Milk | Lait | Latte | Süt
Vollmilch | Whole milk | Lait entier | Latte intero | Tam yağlı süt
Laktosefrei | Lactose-free | Sans lactose | Senza lattosio | Laktozsuz
Hafermilch | Oat milk | Lait d'avoine | Latte d'avena | Yulaf sütü
Extra Espresso | Extra espresso | Espresso en plus | Espresso extra | Ekstra espresso
Sirup | Syrup | Sirop | Sciroppo | Şurup
Vanille | Vanilla | Vanille | Vaniglia | Vanilya
Karamell | Caramel | Caramel | Caramello | Karamel
Haselnuss | Hazelnut | Noisette | Nocciola | Fındık
Tee | Tea | Thé | Tè | Çay
Tasse | Cup | Tasse | Tazza | Fincan
Kännchen | Pot | Théière | Teiera | Demlik
Teesorte | Kind of tea | Sorte de thé | Tipo di tè | Çay çeşidi
Schwarztee | Black tea | Thé noir | Tè nero | Siyah çay
Grüntee | Green tea | Thé vert | Tè verde | Yeşil çay
Pfefferminze | Peppermint | Menthe | Menta | Nane
Verveine | Verbena | Verveine | Verbena | Mine çiçeği
Hagebutten | Rosehip | Cynorrhodon | Rosa canina | Kuşburnu
Heisse Schokolade | Hot chocolate | Chocolat chaud | Cioccolata calda | Sıcak çikolata
Schlagrahm | Whipped cream | Crème fouettée | Panna montata | Krem şanti
Mit Träsch, 2 cl | With fruit brandy, 2 cl | Avec eau-de-vie de fruits, 2 cl | Con acquavite di frutta, 2 cl | Meyve brendili, 2 cl
Kaltgetränke | Cold drinks | Boissons froides | Bevande fredde | Soğuk içecekler
Mineralwasser | Mineral water | Eau minérale | Acqua minerale | Maden suyu
Orangensaft | Orange juice | Jus d'orange | Succo d'arancia | Portakal suyu
Frisch gepresst, 2 dl | Freshly squeezed, 2 dl | Pressé minute, 2 dl | Appena spremuto, 2 dl | Taze sıkılmış, 2 dl
Eistee | Iced tea | Thé froid | Tè freddo | Buzlu çay
Hausgemacht, 3 dl | Homemade, 3 dl | Fait maison, 3 dl | Fatto in casa, 3 dl | Ev yapımı, 3 dl
Apfelschorle | Apple spritzer | Jus de pomme gazéifié | Succo di mela frizzante | Sodalı elma suyu
Süssmost | Apple juice | Jus de pomme | Succo di mela | Elma suyu
Von Thurgauer Äpfeln, 3 dl | From Thurgau apples, 3 dl | De pommes de Thurgovie, 3 dl | Da mele turgoviesi, 3 dl | Thurgau elmalarından, 3 dl
Lagerbier | Lager beer | Bière blonde | Birra chiara | Bira
Flasche, 3.3 dl | Bottle, 3.3 dl | Bouteille, 3,3 dl | Bottiglia, 3,3 dl | Şişe, 3,3 dl
Weisswein | White wine | Vin blanc | Vino bianco | Beyaz şarap
Backwaren | Bakery | Boulangerie | Panetteria | Unlu mamuller
Buttergipfel | Butter croissant | Croissant au beurre | Cornetto al burro | Tereyağlı kruvasan
Nussgipfel | Nut croissant | Croissant aux noix | Cornetto alle noci | Fındıklı kruvasan
Mandelgipfel | Almond croissant | Croissant aux amandes | Cornetto alle mandorle | Bademli kruvasan
Schoggibrötli | Chocolate roll | Petit pain au chocolat | Panino al cioccolato | Çikolatalı ekmek
Laugenbrezel | Pretzel | Bretzel | Brezel | Simit brezel
Weggli | Milk roll | Petit pain au lait | Panino al latte | Sütlü ekmek
Bürli | Crusty roll | Petit pain croustillant | Panino croccante | Çıtır ekmek
Butterzopf | Butter plait | Tresse au beurre | Treccia al burro | Tereyağlı örgü çörek
Ruchbrot | Dark wheat bread | Pain bis | Pane bigio | Esmer ekmek
Vollkornbrot | Wholemeal bread | Pain complet | Pane integrale | Tam buğday ekmeği
Holzofenbrot | Wood-oven bread | Pain au feu de bois | Pane a legna | Odun fırını ekmeği
Vom grossen Laib, nach Gewicht | Cut from the big loaf, by weight | Coupé de la grande miche, au poids | Tagliato dalla pagnotta, a peso | Büyük somundan, tartıyla
Torten & Kuchen | Cakes & tarts | Gâteaux & tartes | Torte & dolci | Pasta ve kekler
Rüeblitorte | Carrot cake | Gâteau aux carottes | Torta di carote | Havuçlu kek
Schwarzwäldertorte | Black Forest cake | Forêt-Noire | Foresta Nera | Kara Orman pastası
Enthält Kirsch | Contains kirsch | Contient du kirsch | Contiene kirsch | Kiraz brendisi içerir
Cremeschnitte | Custard slice | Mille-feuille | Millefoglie | Kremalı milföy
Apfelwähe | Apple tart | Tarte aux pommes | Crostata di mele | Elmalı turta
Zitronencake | Lemon cake | Cake au citron | Cake al limone | Limonlu kek
Engadiner Nusstorte | Engadine nut tart | Tourte aux noix d'Engadine | Torta di noci engadinese | Engadin cevizli turta
Ganze Torte, 450 g | Whole tart, 450 g | Tourte entière, 450 g | Torta intera, 450 g | Bütün turta, 450 g
Geburtstagstorte | Birthday cake | Gâteau d'anniversaire | Torta di compleanno | Doğum günü pastası
Sandwiches & Salate | Sandwiches & salads | Sandwichs & salades | Panini & insalate | Sandviç ve salatalar
Schinkensandwich | Ham sandwich | Sandwich au jambon | Panino al prosciutto | Jambonlu sandviç
Käse | Cheese | Fromage | Formaggio | Peynir
Ei | Egg | Œuf | Uovo | Yumurta
Käsesandwich | Cheese sandwich | Sandwich au fromage | Panino al formaggio | Peynirli sandviç
Thonbrötli | Tuna roll | Petit pain au thon | Panino al tonno | Ton balıklı sandviç
Eibrötli | Egg roll | Petit pain aux œufs | Panino all'uovo | Yumurtalı sandviç
Lachsbagel | Salmon bagel | Bagel au saumon | Bagel al salmone | Somonlu bagel
Poulet-Wrap | Chicken wrap | Wrap au poulet | Wrap al pollo | Tavuklu dürüm
Blattsalat mit Ei | Leaf salad with egg | Salade verte à l'œuf | Insalata verde con uovo | Yumurtalı yeşil salata
Französisch | French | À la française | Francese | Fransız
Italienisch | Italian | À l'italienne | Italiana | İtalyan
Ohne Sauce | No dressing | Sans sauce | Senza salsa | Sossuz
Salatbuffet | Salad buffet | Buffet de salades | Buffet di insalate | Salata büfesi
Nach Gewicht, ohne Schale gewogen | By weight, without the bowl | Au poids, sans le bol | A peso, senza ciotola | Tartıyla, kase hariç
Warme Küche | Hot dishes | Plats chauds | Piatti caldi | Sıcak yemekler
Tagessuppe | Soup of the day | Soupe du jour | Zuppa del giorno | Günün çorbası
Mit Brot | With bread | Avec du pain | Con pane | Ekmekle
Käsewähe | Cheese tart | Tarte au fromage | Torta al formaggio | Peynirli turta
Älplermagronen | Alpine macaroni | Macaronis de l'alpage | Maccheroni dell'alpigiano | Alp usulü makarna
Beilagen | Sides | Accompagnements | Contorni | Yan ürünler
Blattsalat | Leaf salad | Salade verte | Insalata verde | Yeşil salata
Gemüse | Vegetables | Légumes | Verdure | Sebze
Apfelmus | Apple sauce | Compote de pommes | Purea di mele | Elma püresi
Oliven | Olives | Olives | Olive | Zeytin
Rucola | Rocket | Roquette | Rucola | Roka
Büffelmozzarella | Buffalo mozzarella | Mozzarella di bufala | Mozzarella di bufala | Manda mozzarellası
Zmorge-Teller | Breakfast plate | Assiette petit-déjeuner | Piatto colazione | Kahvaltı tabağı
Zopf, Bürli, Käse und ein Ei | Plait, crusty roll, cheese and an egg | Tresse, petit pain, fromage et un œuf | Treccia, panino, formaggio e un uovo | Örgü çörek, ekmek, peynir ve yumurta
Aufstrich | Spread | À tartiner | Da spalmare | Sürülecekler
Butter | Butter | Beurre | Burro | Tereyağı
Konfitüre | Jam | Confiture | Confettura | Reçel
Honig | Honey | Miel | Miele | Bal
Frischkäse | Cream cheese | Fromage frais | Formaggio fresco | Krem peynir
Käse & Feinkost | Cheese & deli | Fromage & épicerie | Formaggi & specialità | Peynir ve şarküteri
Bergkäse | Mountain cheese | Fromage de montagne | Formaggio di montagna | Dağ peyniri
Honig aus der Region | Local honey | Miel de la région | Miele della regione | Yöresel bal
Erdbeer | Strawberry | Fraise | Fragola | Çilek
Aprikose | Apricot | Abricot | Albicocca | Kayısı
Zwetschge | Plum | Pruneau | Prugna | Erik
Kaffeebohnen | Coffee beans | Café en grains | Caffè in grani | Çekirdek kahve
Hausröstung, 250 g | House roast, 250 g | Torréfaction maison, 250 g | Tostatura della casa, 250 g | Kendi kavurmamız, 250 g
Mahlgrad | Grind | Mouture | Macinatura | Öğütme
Ganze Bohnen | Whole beans | En grains | In grani | Çekirdek
Espressokanne | Moka pot | Cafetière italienne | Moka | Moka pot
Filter | Filter | Filtre | Filtro | Filtre
Rapsöl offen | Rapeseed oil, loose | Huile de colza en vrac | Olio di colza sfuso | Açık kolza yağı
In die eigene Flasche abgefüllt | Filled into your own bottle | Dans votre propre bouteille | Nella propria bottiglia | Kendi şişenize
Pralinen | Chocolates | Pralinés | Praline | Pralin
12 Stück | 12 pieces | 12 pièces | 12 pezzi | 12 adet
Bargeld | Cash | Espèces | Contanti | Nakit
Karte | Card | Carte | Carta | Kart
Karte extern | External card | Carte externe | Carta esterna | Harici kart
Kundenkarte | Customer card | Carte client | Carta cliente | Müşteri kartı
Online-Anzahlung | Online deposit | Acompte en ligne | Acconto online | Çevrimiçi ön ödeme
Geschenke | Gifts | Cadeaux | Regali | Hediyeler
Keramiktasse | Ceramic mug | Tasse en céramique | Tazza in ceramica | Seramik kupa
Geschenkkorb | Gift basket | Panier cadeau | Cesto regalo | Hediye sepeti
Geschenkband | Gift ribbon | Ruban cadeau | Nastro regalo | Hediye kurdelesi
Espressomaschine | Espresso machine | Machine à espresso | Macchina da espresso | Espresso makinesi
Alte Kaffeemühle | Old coffee mill | Ancien moulin à café | Vecchio macinacaffè | Eski kahve değirmeni
Gebraucht, Einzelstück | Second-hand, one of a kind | D'occasion, pièce unique | Usato, pezzo unico | İkinci el, tek parça
Ringe | Rings | Bagues | Anelli | Yüzükler
Trauring Gold | Gold wedding ring | Alliance en or | Fede in oro | Altın alyans
Gelbgold 750, 5 mm breit | Yellow gold 750, 5 mm wide | Or jaune 750, 5 mm de large | Oro giallo 750, larga 5 mm | Sarı altın 750, 5 mm geniş
Weite 52 | Size 52 | Taille 52 | Misura 52 | Ölçü 52
Weite 56 | Size 56 | Taille 56 | Misura 56 | Ölçü 56
Weite 60 | Size 60 | Taille 60 | Misura 60 | Ölçü 60
Solitärring Weissgold 750, 0.50 ct | Solitaire, white gold 750, 0.50 ct | Solitaire or blanc 750, 0.50 ct | Solitario oro bianco 750, 0.50 ct | Tektaş beyaz altın 750, 0.50 ct
Ketten | Necklaces | Colliers | Collane | Kolyeler
Perlencollier Akoya, 45 cm | Akoya pearl necklace, 45 cm | Collier de perles Akoya, 45 cm | Collana di perle Akoya, 45 cm | Akoya inci kolye, 45 cm
Panzerkette Silber 925 | Silver curb chain 925 | Gourmette argent 925 | Catena grumetta argento 925 | Gümüş zincir 925
Ohrschmuck | Earrings | Boucles d'oreilles | Orecchini | Küpeler
Creolen Silber 30 mm | Silver hoops 30 mm | Créoles argent 30 mm | Creole argento 30 mm | Gümüş halka küpe 30 mm
Perlstecker Gold 7 mm | Gold pearl studs 7 mm | Puces perle et or 7 mm | Perle a perno oro 7 mm | Altın inci küpe 7 mm
Uhren | Watches | Montres | Orologi | Saatler
Armbanduhr Automatik Edelstahl, 42 mm | Automatic watch, steel, 42 mm | Montre automatique acier, 42 mm | Orologio automatico acciaio, 42 mm | Otomatik çelik saat, 42 mm
Uhrenarmband schwarz | Watch strap, black | Bracelet de montre noir | Cinturino nero | Siyah saat kayışı
Uhrenarmband braun | Watch strap, brown | Bracelet de montre brun | Cinturino marrone | Kahverengi saat kayışı
Kalbsleder, 20 mm | Calf leather, 20 mm | Cuir de veau, 20 mm | Pelle di vitello, 20 mm | Dana derisi, 20 mm
Kalbsleder, 18 mm | Calf leather, 18 mm | Cuir de veau, 18 mm | Pelle di vitello, 18 mm | Dana derisi, 18 mm
Knopfzelle SR626SW | Button cell SR626SW | Pile bouton SR626SW | Pila a bottone SR626SW | Düğme pil SR626SW
Zubehör | Accessories | Accessoires | Accessori | Aksesuarlar
Manschettenknöpfe Perlmutt | Mother-of-pearl cufflinks | Boutons de manchette nacre | Gemelli madreperla | Sedef kol düğmesi
Schmucketui Samt, nachtblau | Jewel case, velvet, midnight blue | Écrin velours, bleu nuit | Astuccio velluto, blu notte | Kadife mücevher kutusu, gece mavisi
Feingoldgranulat 999.9 | Fine gold granules 999.9 | Grenaille d'or fin 999.9 | Granuli d'oro fino 999.9 | Saf altın granül 999.9
Preis für ein Gramm | Price for one gram | Prix d'un gramme | Prezzo al grammo | Bir gram fiyatı`
  .trim()
  .split('\n')
  .map((row) => row.split(' | '));

/** A product's name, or another text of the menu, in another language. */
export const translateName = (name: string, language = 'de'): string =>
  names.find(([german]) => german === name)?.[languages.indexOf(language)] ?? name;

/** The menu, or whatever else has names, in another language. */
export function translateNames<Named>(named: Named, language = 'de'): Named {
  // The index is used directly as the column of a row: 'en' gives 1, 'fr' gives 2 and 'tr' gives
  // 4. The comparison is exact, so 'FR' or 'de-CH' is not recognised and gives -1. German has to
  // stay at index 0, because the first cell of a row is what texts are looked up by and because
  // the next line takes 0 to mean that there is nothing to translate.
  const at = languages.indexOf(language);
  // Covers German (0) and an unknown language (-1) in one test. Both get the very object that was
  // passed in, while the other languages get a new one. A caller who changes the result would thus
  // change the original menu in the first case but not in the second, so treat the result as
  // read-only or copy it first. The early return also spares the default language the table and
  // the JSON round trip below.
  if (at <= 0) return named;
  // Built once per call because a menu holds many names: each is then one lookup, where
  // translateName scans the rows for its single text. For 'fr' the column is 2, so 'Schale' maps
  // to 'Renversé' and 'Tee' to 'Thé'. A row that is too short puts undefined in the map, which the
  // next step treats like a text that isn't listed. Keys are whole cells, so 'Käse' and 'Käse &
  // Feinkost' are separate entries and neither affects the other.
  const translated = new Map(names.map((row) => [row[0], row[at]]));
  // The round trip through JSON makes a deep copy and visits each property on the way, at whatever
  // depth: categories, products, option groups and their options alike. Only the keys name and
  // description are translated, and only when the whole text matches; ids, labels and strings
  // inside arrays stay as they are, since an array element's key is its index. A null description
  // finds no entry and stays null. The input must be something JSON can carry: properties that are
  // undefined disappear, a Date comes back as a string, and undefined itself makes JSON.parse
  // throw.
  return JSON.parse(JSON.stringify(named), (key, value) =>
    key === 'name' || key === 'description' ? (translated.get(value) ?? value) : value,
  );
}
