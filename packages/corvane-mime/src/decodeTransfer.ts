/** Whatever the encoding, a part ends at the line end before its boundary. */
export function decodeTransfer(body: string, encoding: string): string {
  if (encoding === 'base64') return decodeBase64(body).content;
  if (encoding === 'quoted-printable') return decodeQuotedPrintable(body);
  if (/^(?:x-)?uue(?:ncode)?$/.test(encoding)) return decodeUuencoded(body);
  return body;
}

/** A line that base64 can't contain. */
const plainLine = /^(?:--|[^\n]*(?:[^\w+/=\s-]|\w \w)).*$/m;

/** Mailing lists append their footer to a body without looking at its encoding. */
export function decodeBase64(body: string): { content: string; footer: string } {
  const beforePlainLine = body.slice(0, plainLine.exec(body)?.index ?? 0);
  const end = Math.max(
    body.startsWith('--', beforePlainLine.length) ? beforePlainLine.length : 0,
    ...['=\n', '=\r\n', '\n\n', '\n\r\n'].map((mark) => beforePlainLine.lastIndexOf(mark) + 1),
  );
  const isCut = /\w/.test(body.slice(0, end));
  const content = (isCut ? body.slice(0, end) : body)
    .replace(/[^a-z\d+/=]+/gi, '')
    // Some programs pad every line.
    .split(/=+/)
    .map((unit) => atob(unit.length % 4 === 1 ? unit.slice(0, -1) : unit))
    .join('');
  return { content, footer: isCut ? body.slice(end).trim() : '' };
}

function decodeQuotedPrintable(body: string): string {
  return (
    body
      // The first condition keeps a long run of blanks from being tried from each of them.
      .replace(/(?<![ \t])[ \t]+(?=\r?\n|$)/g, '')
      .replace(/=\r?(?:\n|$)/g, '')
      .replace(/=([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
  );
}

/** Each line begins with its length; characters stand for six bits each, from the blank on. */
function decodeUuencoded(body: string): string {
  const start = /^begin [0-7]{3,4} [^\n]*\n/m.exec(body);
  const lines = start ? body.slice(start.index + start[0].length).split(/\r?\n/) : [];
  const decoded: string[] = [];
  for (const line of lines) {
    if (line === 'end') break;
    const codes = Array.from(line, (character) => (character.charCodeAt(0) - 32) & 63);
    const [length = 0, ...values] = codes;
    let bytes = '';
    for (let index = 0; bytes.length < length; index += 4) {
      const [a = 0, b = 0, c = 0, d = 0] = values.slice(index, index + 4);
      bytes += String.fromCharCode(
        (a << 2) | (b >> 4),
        ((b & 15) << 4) | (c >> 2),
        ((c & 3) << 6) | d,
      );
    }
    decoded.push(bytes.slice(0, length));
  }
  return start ? decoded.join('') : body;
}
