/**
 * Control marks of writing directions, blanks without width, fillers and tags. The joiners count
 * only beside ASCII: other scripts and emoji need them.
 */
const invisibleCharacters =
  /[\u00ad\u061c\u115f\u1160\u17b4\u17b5\u180e\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\u3164\ufeff\uffa0\ufff9-\ufffb\u{e0000}-\u{e007f}]|(?<=[ -~])[\u200c\u200d]+|[\u200c\u200d]+(?=[ -~]|$)/gu;

export const withoutInvisible = (text: string): string => text.replace(invisibleCharacters, '');

/**
 * Removes invisible characters, with which a sender can make "invoice\u202efdp.exe" look like
 * "invoiceexe.pdf", or hide an extension. A service may leave the name out.
 */
export const toHonestFileName = (name: string | null | undefined): string =>
  withoutInvisible(name ?? '');

const pathStart = /^([a-z]:|\.{1,2})?[/\\]/i;

/** Some programs send a file's whole path. Other names may hold a slash, as in "Offer 12/2026.pdf". */
export const withoutDirectory = (name: string): string =>
  pathStart.test(name) ? name.replace(/.*[/\\]/s, '') : name;
