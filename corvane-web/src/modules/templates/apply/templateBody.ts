/*
 * Works on HTML strings, parsed into inert documents, to tell which parts of a mail body a
 * template replaces and which stay. The first signature or quote is the dividing mark: what stands
 * in front of it is what the user wrote or a template inserted. `findKeptBlocks` picks the blocks
 * that the merge puts back behind the template, and `hasContentToLose` uses the same pick, so that
 * its answer matches what the merge drops.
 */
import { bodySpecialClassNames, type UserSetting, userFontSettingToStyle } from 'corvane-core-sdk';
import { parseInertHtml } from 'corvane-utils/dom';

export type EditorFont = UserSetting['editorFont'];

const signatureSelector = `.${bodySpecialClassNames.signature}`;
const quoteSelector = `blockquote, .${bodySpecialClassNames.quote}`;
const blockSelector = `${signatureSelector}, ${quoteSelector}`;

/** What stands in front of the first signature or quote. */
export function removeSignatureAndQuote(html: string): string {
  if (!html.trim()) return '';
  const doc = parseInertHtml(html);
  const firstBlock = doc.body.querySelector(blockSelector);
  if (firstBlock) {
    // The range runs to the end of the body, so whatever follows the block goes too: "Hi", a
    // signature and "PS" leave "Hi".
    const rest = doc.createRange();
    rest.selectNodeContents(doc.body);
    rest.setStartBefore(firstBlock);
    rest.deleteContents();
  }
  return doc.body.innerHTML;
}

/** Whether the HTML shows anything to a reader. */
export function hasSignificantContent(html: string): boolean {
  const doc = parseInertHtml(html);
  const media = doc.querySelector('img, audio, video, canvas, svg, iframe, object, embed');
  return media !== null || doc.body.textContent.trim() !== '';
}

/** The signatures, then the quote, that outlive a template. */
function findKeptBlocks(body: HTMLElement): Element[] {
  // A block inside another one is left out, since the `outerHTML` of the outer block already holds
  // it and it would appear twice.
  const outermost = [...body.querySelectorAll(blockSelector)].filter(
    ({ parentElement }) => !parentElement?.closest(blockSelector),
  );
  const signatures = outermost.filter((block) => block.matches(signatureSelector));
  const quotes = outermost.filter((block) => !block.matches(signatureSelector));
  // One quote stays: the first `blockquote`, or else the first block with the quote class.
  const quote = quotes.find(({ localName }) => localName === 'blockquote') ?? quotes[0];
  return quote ? [...signatures, quote] : signatures;
}

/** Whether a template would replace something visible, be it above or below the signature. */
export function hasContentToLose(html: string): boolean {
  if (hasSignificantContent(removeSignatureAndQuote(html))) return true;
  // Text below a block counts as well. With a signature followed by "PS", the test above finds
  // nothing, but "PS" is left here once the kept blocks are gone.
  const { body } = parseInertHtml(html);
  for (const block of findKeptBlocks(body)) block.remove();
  return hasSignificantContent(body.innerHTML);
}

/** The last text in front of the signature and the quote, behind which the user goes on writing. */
export function findTemplateEnd(body: HTMLElement): Text | undefined {
  const firstBlock = body.querySelector(blockSelector);
  const texts = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  let last: Text | undefined;
  for (let node = texts.nextNode() as Text | null; node; node = texts.nextNode() as Text | null) {
    // A text behind the block gives 4 and one inside it 20, so anything but 2 ends the walk.
    if (firstBlock && firstBlock.compareDocumentPosition(node) !== Node.DOCUMENT_POSITION_PRECEDING)
      break;
    if (node.data.trim()) last = node;
  }
  return last;
}

export function mergeTemplateWithSignatureAndQuote(params: {
  existingEditorContent: string;
  templateContent: string;
  editorFontStyle: EditorFont;
}): string {
  const doc = parseInertHtml(params.existingEditorContent);
  const kept = findKeptBlocks(doc.body);
  if (kept.length === 0) return params.templateContent;

  const font = userFontSettingToStyle(params.editorFontStyle ?? {});
  // An empty line in the user's font. `clear: both` keeps the signature from moving up beside a
  // float in the template.
  const separator = doc.createElement('div');
  separator.setAttribute('style', `clear: both; ${font};`);
  const line = separator.appendChild(doc.createElement('span'));
  line.setAttribute('style', font);
  line.append(doc.createElement('br'));
  return params.templateContent + [separator, ...kept].map(({ outerHTML }) => outerHTML).join('');
}
