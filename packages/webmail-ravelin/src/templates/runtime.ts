import { encode } from 'html-entities';
import { env } from '../env/env.ts';
import { getMessage } from '../i18n/ravelinI18next.ts';
import { generator } from '../utils/generator.ts';

/**
 * Markup from one record of values. Values go through `runtime.escape`, except those that a
 * template documents as markup.
 */
export type Template<Values extends object = object> = (values?: Values) => string;

/** Text that is safe in an element and in a quoted attribute; empty for a missing value. */
export function escapeHtml(value: unknown): string {
  return value === null || value === undefined ? '' : encode(String(value));
}

/** `name="value"` with a space before it, or nothing for an empty value. */
export function attribute(name: string, value: unknown): string {
  return value ? ` ${name}="${escapeHtml(value)}"` : '';
}

/** What templates are made with. */
export const runtime = { escape: escapeHtml, attribute, getMessage, generator, env };
