/**
 * Holds the data behind the translator: the languages offered, a small set of sentences in each of
 * them, and the words that give a language away. The list of languages comes first because the key
 * type of the other two tables is derived from it. A sentence is found by its exact wording in any
 * of the languages, so punctuation such as the French apostrophe matters, and the common words
 * must be in lower case, as the text is lowered before it is compared.
 */
export const translatorLanguages = [
  { language: 'en', name: 'English' },
  { language: 'de', name: 'Deutsch' },
  { language: 'fr', name: 'Français' },
  { language: 'es', name: 'Español' },
] as const;

/**
 * Yields 'en' | 'de' | 'fr' | 'es', thanks to the as const above. A language added to the list
 * must therefore also get a text in each phrase and its own common words, or the types no longer
 * fit.
 */
export type LanguageCode = (typeof translatorLanguages)[number]['language'];

/** The sentences of the sample's German mail, which is all that this service really translates. */
export const phrasebook: Record<LanguageCode, string>[] = [
  {
    de: 'Neue Ankunftszeit der MS Alster',
    en: 'New arrival time of the MS Alster',
    fr: 'Nouvelle heure d’arrivée du MS Alster',
    es: 'Nueva hora de llegada del MS Alster',
  },
  { de: 'Guten Tag,', en: 'Hello,', fr: 'Bonjour,', es: 'Buenos días:' },
  {
    de: 'das Schiff ist wegen des Sturms verspätet und wird erst am Donnerstag anlegen.',
    en: 'the ship is delayed by the storm and will not berth until Thursday.',
    fr: 'le navire est retardé par la tempête et n’accostera que jeudi.',
    es: 'el buque se ha retrasado por la tormenta y no atracará hasta el jueves.',
  },
  {
    de: 'Bitte bestätigen Sie uns die Ladung und den Liegeplatz:',
    en: 'Please confirm the cargo and the berth:',
    fr: 'Merci de confirmer la cargaison et le poste à quai :',
    es: 'Por favor, confirme la carga y el atraque:',
  },
  { de: 'Ladung', en: 'Cargo', fr: 'Cargaison', es: 'Carga' },
  { de: 'Anzahl', en: 'Quantity', fr: 'Quantité', es: 'Cantidad' },
  { de: 'Liegeplatz', en: 'Berth', fr: 'Poste à quai', es: 'Atraque' },
  { de: 'Kühlcontainer', en: 'Reefers', fr: 'Conteneurs frigorifiques', es: 'Refrigerados' },
  { de: 'Leercontainer', en: 'Empties', fr: 'Conteneurs vides', es: 'Vacíos' },
  {
    de: 'Mit freundlichen Grüßen',
    en: 'Kind regards',
    fr: 'Cordialement',
    es: 'Saludos cordiales',
  },
];

/** Words by which a language is recognised. */
export const commonWords: Record<LanguageCode, string[]> = {
  en: ['the', 'and', 'is', 'you', 'to', 'of', 'for', 'we', 'please'],
  de: ['der', 'die', 'das', 'und', 'ist', 'nicht', 'wird', 'bitte', 'mit'],
  fr: ['le', 'les', 'et', 'est', 'vous', 'nous', 'pour', 'merci'],
  es: ['el', 'los', 'y', 'por', 'para', 'que', 'gracias'],
};
