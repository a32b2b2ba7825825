/*
 * Shows the blocks that are mainly read: badges, sums, lists, tables, tiles, banners and cards.
 * The data are constants of the module, and the component has no state, so what it hands to the
 * blocks is the same at each render. Most handlers do nothing; the rows that can be swiped are the
 * exception and send a toast to the notice store, which the notices drawn once by the gallery can
 * show. Sums are handed over as whole cents and left to the money block to write out, while the
 * tiles get their prices as finished text.
 */
import { ClipboardList, Printer, Trash2, WifiOff } from 'lucide-react';
import bread from '../../../demo/pictures/butterzopf.svg';
import coffee from '../../../demo/pictures/cappuccino.svg';
import { showToast } from '../../platform/notices.ts';
import { Avatar } from '../Avatar.tsx';
import { Badge } from '../Badge.tsx';
import { Banner } from '../Banner.tsx';
import { Button } from '../Button.tsx';
import { Card } from '../Card.tsx';
import { Switch } from '../fields/Switch.tsx';
import { EmptyState } from '../lists/EmptyState.tsx';
import { List, Row } from '../lists/List.tsx';
import { ProductTile } from '../lists/ProductTile.tsx';
import { SwipeRow } from '../lists/SwipeRow.tsx';
import { Table } from '../lists/Table.tsx';
import { VirtualGrid } from '../lists/VirtualGrid.tsx';
import { Money } from '../Money.tsx';
import { Notice } from '../Notice.tsx';
import { Spinner } from '../Spinner.tsx';
import style from './Gallery.module.css';
import { Sample } from './Sample.tsx';

/**
 * For blocks that take a handler although nothing should happen here. For the product tiles its
 * presence also carries meaning: a tile gets either this or undefined for its info, depending on
 * the product.
 */
const nothing = () => {};

/**
 * One row for each outcome of a sale, so that three tones of the badge appear in a list. "as
 * const" keeps the tones as exact words instead of any string; it also makes the array read-only,
 * which is why the list is given a copy. The number is the React key and must not repeat. Sums are
 * in cents: 11800 stands for 118.00.
 */
const sales = [
  { number: '#1042', place: 'Tisch 12', tone: 'success', state: 'Abgeschlossen', cents: 3730 },
  { number: '#1041', place: 'Tisch 4', tone: 'danger', state: 'Storno', cents: 11800 },
  { number: '#1040', place: 'Mitnehmen', tone: 'warning', state: 'Retoure', cents: 840 },
] as const;

/**
 * The entries differ on purpose in what they leave out: the first has a picture and info, the
 * second just a picture, the third just info, and the last two neither. A missing picture arrives
 * at the tile as undefined, and missing info means that no info handler is passed. Names serve as
 * React keys, so they have to differ. Long ones such as "Schwarzwäldertorte" show what a tile 100
 * wide does with a word that hardly fits; the wrapper marks the text as German, which browsers
 * need to know for breaking words.
 */
const products = [
  { name: 'Cappuccino', price: 'CHF 5.40', picture: coffee, info: true },
  { name: 'Butterzopf', price: 'ab CHF 6.50', picture: bread },
  { name: 'Schwarzwäldertorte', price: 'CHF 7.20', info: true },
  { name: 'Mineralwasser mit Kohlensäure', price: 'ab CHF 4.50' },
  { name: 'Geschenkkorb', price: 'Betrag eingeben' },
];

/**
 * The numbers 1 to 5000, as the index starts at 0. Each is different, so String turns them into
 * distinct keys. At a height of 57 the rows come to 285000 in total, far more than the low box
 * around them shows, which makes scrolling worth trying. Built once outside the component, so the
 * grid gets the very same array at each render.
 */
const pages = Array.from({ length: 5000 }, (_, index) => index + 1);

/** What is read. */
export function ShowingBlocks() {
  // The list appears in three states that depend on two things: with items it draws rows, without
  // them the loading flag decides between waiting and the empty state. The two lists side by side
  // differ in just that, both having no items. The second empty state stands outside a list, as it
  // would after a failed request, with a main action instead of a plain one. In the last sample a
  // toast names the row, so it can be told whether a gesture was taken as a swipe or as a press.
  return (
    <>
      <Sample name="Badge, Money, Spinner, Avatar">
        <div className={style.line}>
          <Badge text={7} />
          <Badge tone="count" text={3} />
          <Badge tone="success" text="Abgeschlossen" />
          <Badge tone="warning" text="Teil-Retoure" />
          <Badge tone="danger" text="Storno" />
          <Badge tone="violet" text="2. Gang" />
        </div>
        <div className={style.line}>
          <Money cents={3730} />
          <Money cents={392} sign="-" tone="success" />
          <Money cents={200} sign="+ " tone="warning" />
          <Money cents={480} tone="info" />
          <Money cents={840} tone="danger" />
          <Money cents={1250} tone="muted" />
          <Spinner label="Wird gesendet..." />
        </div>
        <div className={style.line}>
          <Avatar name="Geschäftsleitung" badge="Owner" />
          <Avatar name="Theke Früh" />
          <Avatar name="Backstube" picture={bread} badge="Du" />
        </div>
      </Sample>
      <Sample name="List of Row: filled, loading, empty">
        <List
          items={[...sales]}
          empty={null}
          renderRow={({ number, place, tone, state, cents }) => (
            <Row
              key={number}
              title={number}
              detail={place}
              badge={<Badge tone={tone} text={state} />}
              end={<Money cents={cents} />}
              onPress={nothing}
            />
          )}
        />
        <div className={style.two}>
          <List items={[]} loading renderRow={() => null} empty={null} />
          <List
            items={[]}
            renderRow={() => null}
            empty={
              <EmptyState
                icon={ClipboardList}
                title="Keine Bestellungen"
                hint="Neue Bestellungen erscheinen hier von selbst"
                action={<Button onPress={nothing}>Aktualisieren</Button>}
              />
            }
          />
        </div>
        <EmptyState
          icon={WifiOff}
          title="Konnte nicht geladen werden"
          hint="Der Server ist nicht erreichbar"
          action={
            <Button kind="primary" onPress={nothing}>
              Erneut versuchen
            </Button>
          }
        />
      </Sample>
      <Sample name="Table">
        <div className={style.surface}>
          <Table
            columns={[
              { key: 'type', label: 'Zahlungsart' },
              { key: 'count', label: 'Anzahl', numeric: true },
              { key: 'total', label: 'Total', numeric: true },
            ]}
            rows={[
              { id: 'cash', type: 'Bargeld', count: 41, total: <Money cents={61235} /> },
              { id: 'card', type: 'Karte', count: 128, total: <Money cents={321080} /> },
              { id: 'twint', type: 'TWINT', count: 57, total: <Money cents={90410} /> },
            ]}
            onRow={nothing}
          />
        </div>
      </Sample>
      <Sample name="ProductTile">
        <div className={style.products} lang="de">
          {products.map(({ name, price, picture, info }) => (
            <ProductTile
              key={name}
              width={100}
              name={name}
              price={price}
              picture={picture}
              onPress={nothing}
              onInfo={info ? nothing : undefined}
              infoLabel="Allergen-Info"
            />
          ))}
        </div>
      </Sample>
      <Sample name="Banner, Notice">
        <Banner
          tone="demo"
          text={
            <>
              <strong>DEMO-MODUS AKTIV</strong> — Buchungen erscheinen nicht in Reports
            </>
          }
        />
        <Banner text="2 Buchung(en) nicht gesendet — bitte prüfen" action="Details anzeigen" onPress={nothing} />
        <Notice text="Offline — nur Barzahlung möglich (Karte/Terminal nicht erreichbar)" />
        <Notice tone="danger" text="Gutschein ungültig — bitte entfernen und neu prüfen" />
      </Sample>
      <Sample name="Card">
        <Card title="Belegdrucker" icon={Printer}>
          <Switch label="Bon automatisch drucken" checked onChange={nothing} />
          <Button wide onPress={nothing}>
            Testdruck
          </Button>
        </Card>
      </Sample>
      <Sample name="SwipeRow: drag to the left; VirtualGrid of 5000 rows">
        <div className={style.two}>
          <div className={style.surface}>
            {['Espresso', 'Rüeblitorte'].map((name) => (
              <SwipeRow key={name} icon={Trash2} label="Entfernen" onAction={() => showToast(`${name} entfernt`)}>
                <Row
                  title={name}
                  detail="Notiz hinzufügen..."
                  end={<Money cents={450} />}
                  onPress={() => showToast(`${name} gewählt`)}
                />
              </SwipeRow>
            ))}
          </div>
          <div className={`${style.surface} ${style.low}`}>
            <VirtualGrid
              items={pages}
              keyOf={String}
              rowHeight={57}
              render={(page) => <Row title={`Zeile ${page}`} />}
            />
          </div>
        </div>
      </Sample>
    </>
  );
}
