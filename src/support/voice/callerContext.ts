import { textOf } from '../../platform/outsideData.ts';

/** Who calls, as the service tells it. */
export interface VoiceCaller {
  restaurantId?: unknown;
  restaurantName?: unknown;
  /** The business's customer number with the service. */
  businessNumber?: unknown;
  userName?: unknown;
  role?: unknown;
}

/** The register's screens as the assistant speaks of them: it speaks German, whatever language the register shows. */
export const AREA_NAMES: Readonly<Record<string, string>> = {
  POS: 'Kasse',
  Orders: 'Bestellungen',
  CustomerCards: 'Kundenkarten',
  Tickets: 'Bons',
  Tables: 'Tische',
  KDS: 'Küche',
  Customers: 'Kunden',
  Callers: 'Anrufe',
  Inventory: 'Lager',
  Repairs: 'Reparaturen/Sonderbestellungen',
  Purchases: 'Ankauf',
  Appointments: 'Termine',
  Loyalty: 'Stempelkarte',
  Rapporte: 'Rapporte',
  Messages: 'Nachrichten',
  Reservations: 'Reservierungen',
  Settings: 'Einstellungen',
};

export const LANGUAGE_NAMES: Readonly<Record<string, string>> = {
  de: 'Deutsch',
  en: 'Englisch',
  fr: 'Französisch',
  it: 'Italienisch',
  tr: 'Türkisch',
};

const nameIn = (names: Readonly<Record<string, string>>, key: string): string | null =>
  Object.hasOwn(names, key) ? (names[key] ?? null) : null;

export const screenName = (screen = ''): string | null => nameIn(AREA_NAMES, screen);

/** What the assistant is told when the caller opens another screen; null for one that has no name. */
export function screenChangeUpdate(screen?: string): string | null {
  const area = screenName(screen);
  return area && `Der Anrufer hat auf der Kasse jetzt den Bereich «${area}» geöffnet.`;
}

function businessSentence({ restaurantName, businessNumber }: VoiceCaller): string {
  const name = textOf(restaurantName);
  const number = businessNumber ?? null;
  return name && `Geschäft: ${name}${number === null ? '' : `, Kundennummer ${number}`}.`;
}

function callerSentence({ userName, role }: VoiceCaller): string {
  const name = textOf(userName);
  return name && `Anrufer: ${name}${role ? ` (${role})` : ''}.`;
}

/** What the assistant knows before the caller has said a word. */
export function buildCallerContext(caller: VoiceCaller | undefined, language: string, screen: string): string {
  const languageName = nameIn(LANGUAGE_NAMES, language);
  const area = screenName(screen);
  return [
    'Anruf aus der Velnora Kasse (Kunde ist angemeldet und steht an der Kasse).',
    businessSentence(caller ?? {}),
    callerSentence(caller ?? {}),
    languageName && `Die Kasse ist auf ${languageName} eingestellt.`,
    area && `Auf der Kasse ist gerade der Bereich «${area}» offen.`,
    'Der Anrufer steht vor dem Kassengerät, nicht am Computer.',
    'Fragen Sie zuerst, womit der Anrufer arbeitet, bevor Sie etwas erklären. Betrifft es die Kasse, erklären Sie nur den Weg an der Kasse; das Owner Panel nur, wenn es an der Kasse nicht geht.',
    'Sprechen Sie langsam, ein Schritt auf einmal, und warten Sie auf die Antwort.',
    'Fragen Sie nicht erneut nach Geschäft oder Namen; fragen Sie nur nach dem Ort oder einer Rückrufnummer, wenn ein Rückruf nötig ist.',
  ]
    .filter(Boolean)
    .join(' ');
}
