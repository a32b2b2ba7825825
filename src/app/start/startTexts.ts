/* What may have to be said while there are no translations: they come with the main part of the register. Without its
   host the page cannot fetch them either. */

const de = {
  loadFailed: 'Die Kasse konnte nicht geladen werden',
  loadFailedHint: 'Tippen Sie auf «Erneut versuchen». Hilft das nicht, starten Sie das Gerät neu.',
  tryAgain: 'Erneut versuchen',
  openElsewhere: 'Die Kasse ist in einem anderen Fenster offen',
  openElsewhereHint: 'Hier geht es weiter, sobald Sie sie zurückholen.',
  takeBack: 'Kasse hierher holen',
  hostMissing:
    'Das Kassenprogramm auf diesem Gerät läuft nicht: Buchen und Drucken geht nicht. Bitte das Gerät neu starten.',
};

/**
 * The type makes the compiler demand all of German's keys in each language, so a text added to
 * `de` has to be translated here before the code compiles. Because any string may be used as an
 * index, the type doesn't reveal a missing language. That is why the lookup below asks
 * `Object.hasOwn` first: `toString` would otherwise find an inherited function. Keys match
 * exactly, so `en` gets English while `en-GB` falls back to German, as `null` does. A further
 * language needs only one complete entry in this table.
 */
const texts: Readonly<Record<string, typeof de>> = {
  de,
  en: {
    loadFailed: 'The register could not be loaded',
    loadFailedHint: 'Tap “Try again”. If that does not help, restart the device.',
    tryAgain: 'Try again',
    openElsewhere: 'The register is open in another window',
    openElsewhereHint: 'You can go on here as soon as you take it back.',
    takeBack: 'Bring the register here',
    hostMissing:
      'The register program on this device is not running: nothing can be booked or printed. Please restart the device.',
  },
  fr: {
    loadFailed: "La caisse n'a pas pu être chargée",
    loadFailedHint: "Touchez « Réessayer ». Si cela n'aide pas, redémarrez l'appareil.",
    tryAgain: 'Réessayer',
    openElsewhere: 'La caisse est ouverte dans une autre fenêtre',
    openElsewhereHint: 'Vous pourrez continuer ici dès que vous la reprendrez.',
    takeBack: 'Reprendre la caisse ici',
    hostMissing:
      "Le programme de caisse ne tourne plus sur cet appareil : rien ne peut être encaissé ni imprimé. Veuillez redémarrer l'appareil.",
  },
  it: {
    loadFailed: 'Non è stato possibile caricare la cassa',
    loadFailedHint: 'Tocca «Riprova». Se non basta, riavvia il dispositivo.',
    tryAgain: 'Riprova',
    openElsewhere: "La cassa è aperta in un'altra finestra",
    openElsewhereHint: 'Qui si continua non appena la riprendi.',
    takeBack: 'Riprendi la cassa qui',
    hostMissing:
      'Il programma di cassa su questo dispositivo non è in funzione: non si può incassare né stampare. Riavviare il dispositivo.',
  },
  tr: {
    loadFailed: 'Kasa yüklenemedi',
    loadFailedHint: '«Tekrar dene» seçeneğine dokunun. Olmazsa cihazı yeniden başlatın.',
    tryAgain: 'Tekrar dene',
    openElsewhere: 'Kasa başka bir pencerede açık',
    openElsewhereHint: 'Kasayı geri aldığınızda buradan devam edebilirsiniz.',
    takeBack: 'Kasayı buraya al',
    hostMissing:
      'Bu cihazdaki kasa programı çalışmıyor: kayıt ve yazdırma yapılamıyor. Lütfen cihazı yeniden başlatın.',
  },
};

/** The texts of a language, in German for one that is not among them. */
export const startTexts = (language: string | null): typeof de =>
  (Object.hasOwn(texts, language ?? '') && texts[language ?? '']) || de;
