const longestReason = 5000;
const longestQuote = 1000;
const secretField = /token|password|passwd|secret|ticket|cookie|verifier|authorization/i;
const queryString = /\?[\w$&+,/:;=?@%.~!*()[\]'-]*[\w=&%/]/g;
const bearerToken = /Bearer\s+[^"]+/gi;

/** A text for logs and error records: no query strings, no access tokens, no endless responses. */
export function logText(text: string): string {
  return text.slice(0, longestReason).replace(queryString, '?…').replace(bearerToken, 'Bearer …');
}

/** What the log says of an unsuccessful response. */
export function describeResponse(
  apiPath: string,
  reply: { status: number; body: unknown },
): string {
  return logText(
    `http response status: ${reply.status}, request apiPath: ${apiPath}, response data: ${quoteBody(reply.body)}`,
  );
}

/** A response's body as short JSON, with the values of secret fields left out. */
function quoteBody(body: unknown): string {
  // The fields of a broken JSON text can't be told apart, so none of it is quoted.
  if (typeof body === 'string' && /^\s*[{[]/.test(body)) {
    return `${body.length} characters of broken JSON`;
  }
  return JSON.stringify(body, brief)?.slice(0, longestQuote) ?? '';
}

/** The fields of a request's data, their texts by length only: in a GET they are its query. */
export function outlineRequestData(data: unknown): string {
  const outline = JSON.stringify(data, (_name, value) =>
    typeof value === 'string' ? `${value.length} characters` : value,
  );
  return outline?.slice(0, longestQuote) ?? '';
}

/** Reads no more than the beginning of a huge response. */
function brief(name: string, value: unknown): unknown {
  if (Array.isArray(value)) return value.slice(0, 10);
  if (typeof value !== 'string') return value;
  return secretField.test(name) ? '…' : value.slice(0, longestQuote);
}
