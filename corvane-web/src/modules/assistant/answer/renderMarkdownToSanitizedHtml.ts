import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { answerProfile, sanitizeHtml } from 'corvane-html-sanitizer';
import MarkdownItRenderer, { type MarkdownIt, type Token } from 'markdown-it';
import { markdownStyleMap } from './markdownStyleMap.ts';

/** HTML in an answer is always shown as text. */
export type AnswerOptions = Omit<
  NonNullable<ConstructorParameters<typeof MarkdownItRenderer>[0]>,
  'html'
>;

/** Elements that the renderer writes in a form of their own, without a style. */
const unstyledTypes = new Set(['code_inline', 'code_block', 'fence', 'hardbreak', 'softbreak']);

/** The picture itself, or a stand-in for one of the mail's own. Nothing else loads by itself. */
const isSelfContained = (src: string) => /^(?:data:image\/|corvane-cid:)/i.test(src);

function finishToken(token: Token) {
  if (token.type === 'image' && !isSelfContained(`${token.attrGet('src')}`)) {
    // A model can be talked into leaking what it has read through the URL of a picture.
    token.type = 'text';
    token.tag = '';
  }
  if (token.nesting >= 0 && token.tag && !unstyledTypes.has(token.type)) {
    const style = markdownStyleMap[token.tag];
    if (style) token.attrSet('style', style);
    if (token.tag === 'a') {
      token.attrSet('target', '_blank');
      token.attrSet('rel', 'noopener noreferrer');
    }
  }
  for (const child of token.children ?? []) finishToken(child);
}

function createAnswerMarkdown(options?: AnswerOptions): MarkdownIt {
  const markdown = new MarkdownItRenderer({
    breaks: true,
    linkify: false,
    ...options,
    html: false,
  });
  markdown.core.ruler.push('answer', (state) => {
    for (const token of state.tokens) finishToken(token);
  });
  return markdown;
}

let defaultMarkdown: MarkdownIt | undefined;

export function getDefaultMarkdown(): MarkdownIt {
  defaultMarkdown ??= createAnswerMarkdown();
  return defaultMarkdown;
}

const toError = (cause: unknown) => (cause instanceof Error ? { cause } : {});

/** Turns an answer of the assistant into HTML that a mail can carry and a page can show. */
export function renderMarkdownToSanitizedHtml(
  markdown: string,
  options?: AnswerOptions,
): EitherResult<string> {
  if (markdown.trim() === '') return ok('');
  let html: string;
  try {
    html = (options ? createAnswerMarkdown(options) : getDefaultMarkdown()).render(markdown);
  } catch (cause) {
    const reason = 'Failed to parse markdown content';
    return err({ code: GlobalErrCode.AI_MARKDOWN_PARSE_ERROR, reason, ...toError(cause) });
  }
  try {
    return ok(sanitizeHtml(html, answerProfile));
  } catch (cause) {
    const reason = 'Failed to sanitize html content';
    return err({ code: GlobalErrCode.AI_HTML_SANITIZE_ERROR, reason, ...toError(cause) });
  }
}
