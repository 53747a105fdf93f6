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

type AttributeValue = string | number | boolean | null | undefined;

/** The markup of an element. Attributes without a value are left out; children are markup. */
export function element(
  name: string,
  attributes: Record<string, AttributeValue> = {},
  ...children: string[]
): string {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== null && value !== undefined && value !== false)
    .map(([attributeName, value]) => ` ${attributeName}="${escapeHtml(value)}"`);
  const start = `<${name}${written.join('')}>`;
  return name === 'input' || name === 'img' ? start : `${start}${children.join('')}</${name}>`;
}

export function div(
  className: string,
  attributes: Record<string, AttributeValue> = {},
  ...children: string[]
): string {
  return element('div', { class: className, ...attributes }, ...children);
}

export function icon(className: string, attributes: Record<string, AttributeValue> = {}): string {
  return element('b', { class: className, ...attributes });
}

/** A message as markup. */
export function message(key: string | null | undefined, ...values: unknown[]): string {
  return escapeHtml(getMessage(key, ...values));
}

/** The first field with a value is shown. */
export interface TextValues {
  textKey?: string | null;
  text?: string | number | null;
  /** Markup. */
  html?: string | null;
}

export function textOf({ textKey, text, html }: TextValues): string {
  if (textKey) return message(textKey);
  return text ? escapeHtml(text) : html || '';
}

export const hidden = { style: 'display: none' };

/** What templates are made with. */
export const runtime = { escape: escapeHtml, attribute, getMessage, generator, env };
