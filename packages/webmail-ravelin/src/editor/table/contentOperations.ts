import * as domUtils from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor } from '../types.ts';
import { parseLink } from './parseLink.ts';

/** Removes a node. The caret then stands where it was. */
export function deleteNode(editor: Editor, node: ChildNode | null | undefined): void {
  if (!node) return;
  const range = editor.selection.getRange().selectNode(node);
  const bookmark = range.createBookmark();
  node.remove();
  range.moveToBookmark(bookmark).collapse(true).select();
}

/** Turns the addresses in the text below a node into links. */
export function convertTextToLink(node: Node): void {
  if (domHelper.isText(node)) {
    const replacement = parseLink(node.data);
    if (replacement) node.replaceWith(replacement);
  } else if (domUtils.isElement(node) && !node.matches('a, style, script')) {
    for (const child of [...node.childNodes]) convertTextToLink(child);
  }
}

/** Whether there is something to see besides text. */
export function hasNoContentNode(container: Element): boolean {
  return container.querySelector('img, table, ol, ul, input') !== null;
}

/** Whether a paste comes from Pages, Numbers or Keynote. */
export function isFromIWork(clipboardData: Pick<DataTransfer, 'types'> | null | undefined) {
  return clipboardData?.types.some((type) => type.startsWith('com.apple.iWork')) || undefined;
}

// Without `<` between the brackets, a text of opening tags takes no quadratic time.
const startTag = /<script(?:[\s/][^<>]*)?>/gi;
const anyTag = new RegExp(`${startTag.source}|</script\\s*>`, 'gi');

/**
 * Removes script elements and the clipboard's marks from pasted HTML. This only tidies up: what
 * makes the HTML safe is the sanitiser.
 */
export function cleanPasteHtml(html: string): string {
  const pieces: string[] = [];
  let end = 0;
  let isInScript = false;
  // A second closing tag also takes the text since the script: it belongs to it.
  let piecesBeforeScript: number | undefined;
  for (const { 0: tag, index } of html.matchAll(anyTag)) {
    if (tag.startsWith('</')) {
      if (piecesBeforeScript === undefined) continue;
      pieces.length = piecesBeforeScript;
      isInScript = false;
    } else {
      if (isInScript) continue;
      pieces.push(html.slice(end, index));
      piecesBeforeScript = pieces.length;
      isInScript = true;
    }
    end = index + tag.length;
  }
  pieces.push(html.slice(end).replace(startTag, ''));
  return pieces.join('').replaceAll(/<!--(?:Start|End)Fragment-->/g, '');
}
