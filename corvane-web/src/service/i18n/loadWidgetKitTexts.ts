import i18next from 'i18next';

let isFollowing = false;

/** Loads the older widget kit's texts, which then follow the page's language. */
export async function loadWidgetKitTexts(): Promise<void> {
  const { ravelinI18next } = await import('webmail-ravelin');
  if (!isFollowing) {
    isFollowing = true;
    i18next.on('languageChanged', (language) => void ravelinI18next.loadLanguage(language));
  }
  await ravelinI18next.loadLanguage(i18next.language);
}
