import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { compile } from 'html-to-text';

const headings = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'];

let convert: ((html: string) => string) | undefined;

/** Converts HTML to plain text, without link targets or images. */
export function stripHtml(html: string): EitherResult<string> {
  try {
    convert ??= compile({
      wordwrap: false,
      // The converter recurses, and a deeply nested mail would overflow the stack.
      limits: { maxDepth: 500 },
      selectors: [
        { selector: 'a', options: { ignoreHref: true } },
        { selector: 'img', format: 'skip' },
        { selector: 'style', format: 'skip' },
        // By default, the words of adjacent cells would run together.
        { selector: 'td', format: 'block' },
        { selector: 'th', format: 'block' },
        ...headings.map((selector) => ({ selector, options: { uppercase: false } })),
      ],
    });
    return ok(convert(html));
  } catch (cause) {
    const message = cause instanceof Error ? cause.message : String(cause);
    return err({
      code: GlobalErrCode.MAIL_FTS_TEXT_PROCESS_BODY_ERROR,
      reason: `Failed to convert mail body HTML to text: ${message}`,
      cause,
    });
  }
}

/** The plain text of a mail's body; the HTML body takes precedence. */
export function processMailBody(
  bodyHtml?: string | null,
  bodyPlain?: string | null,
): EitherResult<string> {
  return bodyHtml ? stripHtml(bodyHtml) : ok(bodyPlain ?? '');
}
