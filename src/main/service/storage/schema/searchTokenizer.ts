/**
 * How full-text indexes split text into words. Signs above and below letters belong to the word, as
 * Thai writes most of its vowels so; accents of Latin letters don't count.
 */
export const searchTokenizer = "unicode61 remove_diacritics 2 categories 'L* N* Co Mn Mc'";
