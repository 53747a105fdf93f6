/** They go into mail and file names, where old programs show a sign for the word joiner. */
const exportedTexts = new Set([
  'confidentiality.mail.reply.mail.body',
  'mail.merge.sample.xlsx',
  'setting.autoReply.defaultText',
]);

/**
 * Stops lines from breaking after the hyphen of "e-mail" or "e-posta". Short texts are left alone:
 * some of them also name the columns of a user's file.
 */
export function keepEmailTogether(
  catalogue: Readonly<Record<string, string>>,
): Record<string, string> {
  const texts = { ...catalogue };
  for (const [key, text] of Object.entries(texts)) {
    if (text.length <= 20 || exportedTexts.has(key)) continue;
    texts[key] = text.replace(/(?<!\p{L})e-(?=\p{L})/giu, '$&\u2060');
  }
  return texts;
}
