/** A SQL condition and the values of its placeholders, in order. */
export interface Condition {
  sql: string;
  values: unknown[];
}

export function condition(sql: string, ...values: unknown[]): Condition {
  return { sql, values };
}

export function allOf(conditions: Condition[]): Condition {
  return conditions.length === 0 ? condition('1') : join('AND', conditions);
}

export function anyOf(conditions: Condition[]): Condition {
  return conditions.length === 0 ? condition('0') : join('OR', conditions);
}

export function not({ sql, values }: Condition): Condition {
  return { sql: `NOT (${sql})`, values };
}

/** SQLite ignores the case of ASCII letters only, so a text with others is looked for in each case. */
export function inEachCase(text: string): string[] {
  if (!/[^\p{ASCII}]/u.test(text)) return [text];
  const small = text.toLowerCase();
  const capitalized = small.replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toUpperCase());
  return [...new Set([text, small, capitalized, text.toUpperCase()])];
}

/** Substring match that ignores case and treats no character of `text` as a wildcard. */
export function contains(column: string, text: string): Condition {
  const matches = inEachCase(text).map((each) =>
    condition(`${column} LIKE ? ESCAPE '\\'`, `%${each.replace(/[\\%_]/g, '\\$&')}%`),
  );
  return matches.length === 1 ? (matches[0] as Condition) : anyOf(matches);
}

function join(operator: 'AND' | 'OR', conditions: Condition[]): Condition {
  return {
    sql: conditions.map(({ sql }) => `(${sql})`).join(` ${operator} `),
    values: conditions.flatMap(({ values }) => values),
  };
}
