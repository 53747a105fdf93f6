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

/** Substring match that ignores ASCII case and treats no character of `text` as a wildcard. */
export function contains(column: string, text: string): Condition {
  return condition(`${column} LIKE ? ESCAPE '\\'`, `%${text.replace(/[\\%_]/g, '\\$&')}%`);
}

function join(operator: 'AND' | 'OR', conditions: Condition[]): Condition {
  return {
    sql: conditions.map(({ sql }) => `(${sql})`).join(` ${operator} `),
    values: conditions.flatMap(({ values }) => values),
  };
}
