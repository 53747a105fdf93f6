import type { Value } from '../Value.ts';
import type { BaseSerializer } from './base.ts';
import type { HtmlSerializer } from './html.ts';
import { extendLooseHeadingRule, extendLooseListRule, extendLooseTodo } from './looseMarkdown.ts';
import { collect, type SerializerPlugin } from './SerializerPlugin.ts';

/** Returns the converter once its code is loaded. */
export async function createHtmlToMarkdown(
  plugins: readonly SerializerPlugin[],
): Promise<(html: string) => string> {
  const { default: TurndownService } = await import('turndown');
  const service = new TurndownService({ headingStyle: 'atx' });
  const escapeText = service.escape.bind(service);
  // Text that looks like an entity, a tag or the end of a heading, and what our reader takes for a
  // heading or list item even without a space.
  service.escape = (text) =>
    escapeText(text)
      .replace(/&(?=#?\w+;)/g, '\\&')
      .replace(/<(?=[a-z/!?])/gi, '\\<')
      .replace(/(^|\s)(#+)$/, '$1\\$2')
      .replace(/^#/, '\\#')
      .replace(/^(\d+)\.(?=\S|$)/, '$1\\.')
      .replace(/^(\d+)\)(?=\s|$)/, '$1\\)')
      .replace(/^\+$/, '\\+');
  for (const [index, entry] of collect(plugins, 'htmlToMarkdown').entries()) {
    const { name = `rule${index}`, filter, replacement, use } = entry;
    if (filter || replacement) {
      service.addRule(name, { filter: filter ?? [], replacement });
    }
    if (use) service.use(use);
  }
  return (html) => service.turndown(html);
}

async function createMarkdownToHtml(): Promise<(markdown: string) => string> {
  const { default: MarkdownIt } = await import('markdown-it');
  const renderer = new MarkdownIt();
  extendLooseHeadingRule(renderer);
  extendLooseListRule(renderer);
  extendLooseTodo(renderer);
  return (markdown) => renderer.render(markdown);
}

/** Markdown is written from HTML and read through it. Both converters load when first used. */
export function createMarkdown(
  plugins: readonly SerializerPlugin[],
  base: BaseSerializer,
  { htmlToJsonML, valueToHTML }: HtmlSerializer,
) {
  let writer: ReturnType<typeof createHtmlToMarkdown> | undefined;
  let reader: ReturnType<typeof createMarkdownToHtml> | undefined;
  const htmlToMarkdown = async (html: string) => {
    writer ??= createHtmlToMarkdown(plugins);
    return (await writer)(html);
  };
  const markdownToJsonML = async (markdown: string) => {
    reader ??= createMarkdownToHtml();
    return htmlToJsonML((await reader)(markdown));
  };
  return {
    htmlToMarkdown,
    markdownToJsonML,
    markdownToValue: async (markdown: string) =>
      base.jsonMLToValue(await markdownToJsonML(markdown), { strict: true }),
    valueToMarkdown: (value: Value) => htmlToMarkdown(valueToHTML(value)),
  };
}
