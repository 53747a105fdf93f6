/*
 * Reads the fields of a JSON object whose text may stop at any point, guided by a schema instead
 * of a full parse. parsePartialJson cuts out the text behind the first brace, and
 * extractObjectField looks up each field of the schema in it; nested objects and lists cut out
 * their own inside text and come back to the same functions. No state is kept, so a longer text is
 * read again from its beginning. A field that is absent, unfit or not yet far enough to be used
 * comes back as undefined.
 */
import { jsonParse } from 'corvane-spec';

/** Describes the JSON that a model was told to write. */
export type SchemaNode =
  | { type: 'string'; behavior: SchemaBehavior }
  | { type: 'number'; behavior: SchemaBehavior }
  | { type: 'boolean'; behavior: SchemaBehavior }
  | ObjectSchema
  | ArraySchema;

/**
 * Strings and lists consult this. Numbers and booleans wait for the character behind them whatever
 * it says, since 12 may still become 120.
 */
interface SchemaBehavior {
  /** Whether the value may be read before it is complete. */
  partial: boolean;
}

export interface ObjectSchema {
  type: 'object';
  behavior: SchemaBehavior;
  properties: Readonly<Record<string, SchemaNode>>;
}

export interface ArraySchema {
  type: 'array';
  behavior: SchemaBehavior;
  items: SchemaNode;
}

/**
 * Holds the escapes whose letter stands for another character. For others, such as an escaped
 * quote or backslash, the decoder falls back on the character itself.
 */
export const JSON_ESCAPE_MAP: Readonly<Partial<Record<string, string>>> = {
  b: '\b',
  f: '\f',
  n: '\n',
  r: '\r',
  t: '\t',
};

/** Removes the code fence that models put around their JSON. */
export function stripCodeBlockMarkers(text: string): string {
  // The fence is matched at the very start, so the text is trimmed first. A closing fence of which
  // one or two backticks have arrived stays in, but parsePartialJson stops at the matching brace
  // and does not read it.
  const content = text
    .trim()
    .replace(/^```(?:json)?/, '')
    .trimStart();
  return content.endsWith('```') ? content.slice(0, -3).trimEnd() : content;
}

/** Returns the index behind a string's closing quote, or the text's length if it has none yet. */
function skipString(text: string, openingQuote: number): number {
  for (let index = openingQuote + 1; index < text.length; index += 1) {
    // Steps over the escaped character, so an escaped quote does not end the string. In "a\"b" the
    // quote at index 3 is skipped and the one at 5 ends it, which gives 6.
    if (text[index] === '\\') index += 1;
    else if (text[index] === '"') return index + 1;
  }
  return text.length;
}

/**
 * Counts one kind of bracket from start, which must be the opening one, and skips strings. In
 * {"a":"}"} the result is therefore 8 and not 6.
 */
export function findMatchingBracket(
  text: string,
  start: number,
  opening: string,
  closing: string,
): number | undefined {
  let depth = 0;
  for (let index = start; index < text.length; ) {
    const character = text[index];
    if (character === '"') {
      index = skipString(text, index);
      continue;
    }
    if (character === opening) depth += 1;
    if (character === closing) depth -= 1;
    if (character === closing && depth === 0) return index;
    index += 1;
  }
  return undefined;
}

/** Decodes a string that may end anywhere, even inside an escape. */
export function extractStringValue(text: string, start: number) {
  // The start is the index behind the opening quote; endIndex is that of the closing quote, or the
  // text's length.
  let value = '';
  let index = start;
  while (index < text.length) {
    const character = text.charAt(index);
    if (character === '"') return { value, endIndex: index, isComplete: true };
    const escaped = character === '\\' ? text.charAt(index + 1) : '';
    // A backslash at the very end has nothing to decode yet and is kept as it is.
    if (!escaped) {
      value += character;
      index += 1;
      continue;
    }
    const digits = escaped === 'u' ? text.slice(index + 2, index + 6) : '';
    // Four hex digits make an escape of six characters. With fewer, the other branch drops the
    // backslash and keeps the u, and the digits follow as ordinary text.
    if (/^[\da-f]{4}$/i.test(digits)) {
      value += String.fromCharCode(Number.parseInt(digits, 16));
      index += 6;
    } else {
      value += JSON_ESCAPE_MAP[escaped] ?? escaped;
      index += 2;
    }
  }
  return { value, endIndex: text.length, isComplete: false };
}

const skipSpace = (text: string, start: number): number => {
  let index = start;
  while (/\s/.test(text.charAt(index))) index += 1;
  return index;
};

/** Finds a field of the object itself, not of what it contains. */
export function findTopLevelFieldValueStart(content: string, field: string): number | undefined {
  const name = `"${field}"`;
  // The content comes without its outer braces, so the object's own fields are at depth 0. In
  // "inner":{"text":"in"},"text":"b" the first text is at depth 1 and is passed over.
  let depth = 0;
  for (let index = 0; index < content.length; ) {
    const character = content[index];
    if (character === '"') {
      if (depth === 0 && content.startsWith(name, index)) {
        const colon = skipSpace(content, index + name.length);
        // The same string without a colon is a value, so the search goes on. If the field's value
        // has not begun, the index returned is the text's length, where callers find no character
        // they accept.
        if (content[colon] === ':') return skipSpace(content, colon + 1);
      }
      index = skipString(content, index);
      continue;
    }
    if (character === '{' || character === '[') depth += 1;
    if (character === '}' || character === ']') depth -= 1;
    index += 1;
  }
  return undefined;
}

/**
 * An unfinished string comes from the tolerant decoder, or is withheld if onlyComplete is set. A
 * finished one is parsed again with its quotes, and the decoder's value is the fallback if that
 * fails.
 */
export function extractStringField(
  content: string,
  field: string,
  onlyComplete: boolean,
): string | undefined {
  const start = findTopLevelFieldValueStart(content, field);
  if (start === undefined || content[start] !== '"') return undefined;
  const { value, endIndex, isComplete } = extractStringValue(content, start + 1);
  if (!isComplete) return onlyComplete ? undefined : value;
  const parsed = jsonParse(content.slice(start, endIndex + 1));
  return parsed.isOk() && typeof parsed.value === 'string' ? parsed.value : value;
}

/**
 * The token must be anchored at the start, because the text it is tried on runs to the end of the
 * content and a later match would belong to another field.
 */
export function extractPrimitiveField<T>(
  content: string,
  field: string,
  token: RegExp,
  isExpected: (value: unknown) => value is T,
): T | undefined {
  const start = findTopLevelFieldValueStart(content, field);
  if (start === undefined) return undefined;
  const rest = content.slice(start);
  // In 1.5 cut after the point, the token matches 1 but a point follows, so nothing is returned.
  const text = token.exec(rest)?.[0];
  // At the end of the text, more of the token may follow.
  if (text === undefined || !/^[\s,}\]]/.test(rest.slice(text.length))) return undefined;
  const parsed = jsonParse(text);
  return parsed.isOk() && isExpected(parsed.value) ? parsed.value : undefined;
}

export const extractNumberField = (content: string, field: string) =>
  extractPrimitiveField(
    content,
    field,
    /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?/i,
    (value) => typeof value === 'number',
  );

export const extractBooleanField = (content: string, field: string) =>
  extractPrimitiveField(content, field, /^(?:true|false)/, (value) => typeof value === 'boolean');

type Fields = Record<string, unknown>;

function extractField(content: string, field: string, schema: SchemaNode): unknown {
  switch (schema.type) {
    case 'string':
      return extractStringField(content, field, !schema.behavior.partial);
    case 'object':
      return extractObjectFieldFromContent(content, field, schema);
    case 'array':
      return extractArrayFieldFromObject(content, field, schema);
    case 'number':
      return extractNumberField(content, field);
    case 'boolean':
      return extractBooleanField(content, field);
  }
}

/** Reads every field that is there already. */
export function extractObjectField(content: string, { properties }: ObjectSchema): Fields {
  // Filters by undefined alone, so an empty string or a zero stays.
  return Object.fromEntries(
    Object.entries(properties)
      .map(([field, schema]) => [field, extractField(content, field, schema)] as const)
      .filter(([, value]) => value !== undefined),
  );
}

/** The text between two brackets, or all behind the first if the second is not there yet. */
function readInside(text: string, start: number, opening: string, closing: string) {
  // A closed {"count":5} is read as 5, while the open {"count":5 gets no space and gives no count
  // yet.
  const end = findMatchingBracket(text, start, opening, closing);
  // The space ends a last number, to which a further digit could belong otherwise.
  const content = end === undefined ? text.slice(start + 1) : `${text.slice(start + 1, end)} `;
  return { content, end };
}

export function extractObjectFieldFromContent(
  content: string,
  field: string,
  schema: ObjectSchema,
): Fields | undefined {
  const start = findTopLevelFieldValueStart(content, field);
  if (start === undefined || content[start] !== '{') return undefined;
  const fields = extractObjectField(readInside(content, start, '{', '}').content, schema);
  // An object without a readable field counts as absent even when it is closed, unlike an empty
  // list.
  return Object.keys(fields).length > 0 ? fields : undefined;
}

export function extractArrayFieldFromObject(
  content: string,
  field: string,
  { items, behavior }: ArraySchema,
): unknown[] | undefined {
  const start = findTopLevelFieldValueStart(content, field);
  if (start === undefined || content[start] !== '[') return undefined;
  const inside = readInside(content, start, '[', ']');
  const isClosed = inside.end !== undefined;
  if (!isClosed && !behavior.partial) return undefined;
  const elements = extractArrayItems(inside.content, items);
  // A closed [] is a real empty list, but an open one may still get elements, so its field is left
  // out until the first is readable.
  return isClosed || elements.length > 0 ? elements : undefined;
}

export function extractArrayItems(content: string, schema: SchemaNode): unknown[] {
  if (schema.type === 'object') return extractObjectArrayItems(content, schema);
  if (schema.type === 'string') return extractStringArrayItems(content, schema.behavior);
  return [];
}

/**
 * Commas and spaces are skipped alike, so a missing or doubled comma between elements does not
 * stop the reading.
 */
const skipSeparators = (content: string, start: number): number => {
  let index = start;
  while (/[\s,]/.test(content.charAt(index))) index += 1;
  return index;
};

/**
 * Goes from brace to brace and ends at the first thing that is no object. Elements without a
 * readable field are left out, so positions in the result can differ from those in the text.
 */
export function extractObjectArrayItems(content: string, schema: ObjectSchema): Fields[] {
  const elements: Fields[] = [];
  for (let index = skipSeparators(content, 0); content[index] === '{'; ) {
    const inside = readInside(content, index, '{', '}');
    const element = extractObjectField(inside.content, schema);
    if (Object.keys(element).length > 0) elements.push(element);
    if (inside.end === undefined) break;
    index = skipSeparators(content, inside.end + 1);
  }
  return elements;
}

export function extractStringArrayItems(content: string, { partial }: SchemaBehavior): string[] {
  const elements: string[] = [];
  for (let index = skipSeparators(content, 0); content[index] === '"'; ) {
    const { value, endIndex, isComplete } = extractStringValue(content, index + 1);
    if (!isComplete && !partial) break;
    // Leaves out an empty string, and one of which only the opening quote has come: "a","","b
    // gives a and b.
    if (value) elements.push(value);
    // For an unfinished string endIndex is the text's length, so the new index lies behind the end
    // and the loop stops.
    index = skipSeparators(content, endIndex + 1);
  }
  return elements;
}

/** Reads what a half-written document already tells; undefined before its first brace. */
export function parsePartialJson(text: string, schema: ObjectSchema): Fields | undefined {
  // Words before the first brace are passed over. A lone brace gives an object without fields, not
  // undefined.
  const start = text.indexOf('{');
  if (start < 0) return undefined;
  return extractObjectField(readInside(text, start, '{', '}').content, schema);
}
