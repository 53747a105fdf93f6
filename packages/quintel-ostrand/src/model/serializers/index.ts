/*
 * Gathers the serializers behind one entry point and wires the converters of the formats together.
 * `create` first builds a base from the plug-ins and the schema, hands it to the text, HTML and
 * Markdown factories, and merges what they return into one flat object.
 */
import { createAsync, createBase } from './base.ts';
import { createHtml } from './html.ts';
import type { HtmlParser } from './htmlReader.ts';
import { createMarkdown } from './markdown.ts';
import type { Schema, SerializerPlugin } from './SerializerPlugin.ts';
import { createText } from './text.ts';

export * from './base.ts';
export {
  DATA_CLIPBORAD_OSTRAND,
  findClipboardCarrier,
  getJsonMLFromAttr,
} from './clipboardTree.ts';
export * from './html.ts';
export { type HtmlNode, h, renderHtml, type StyleObject, toStyleObject } from './htmlNodes.ts';
export {
  createHtmlToJsonML,
  type HtmlCallbacks,
  type HtmlParser,
  normalizeText,
  type ParsedAttributes,
} from './htmlReader.ts';
export * from './jsonML.ts';
export * from './leaf.ts';
export * from './looseMarkdown.ts';
export * from './markdown.ts';
export * from './Parser.ts';
export * from './SerializerPlugin.ts';
export * from './schema.ts';
export * from './text.ts';

/** Creates the converters of all formats. The parser reads HTML: `Parser`, or a page's `DomParser`. */
export function create(plugins: readonly SerializerPlugin[], schema: Schema, parser: HtmlParser) {
  const base = createBase(plugins, schema);
  const text = createText(plugins, base);
  const html = createHtml(plugins, base, parser);
  // Markdown also takes the HTML converters, so these must exist before it.
  const markdown = createMarkdown(plugins, base, html);
  // Where two groups share a name, the later spread wins, so their order matters.
  return { ...base, ...text, ...html, ...markdown, ...createAsync(plugins) };
}

export type Serializer = ReturnType<typeof create>;
