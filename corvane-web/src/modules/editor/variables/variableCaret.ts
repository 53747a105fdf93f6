/*
 * Relates the caret to a `${…}` pattern in the raw text. Both lookups split the text node at a
 * collapsed caret and test the two halves, so a pattern spread over several text nodes isn't
 * recognized.
 */
import type { IEditor } from 'roosterjs-content-model-types';
import { isText } from '../core/nodeTypes.ts';
import { formatVariable } from './variableSyntax.ts';

export interface EmptyVariable {
  node: Text;
  startOffset: number;
  endOffset: number;
}

function splitAtCaret(selection: Selection | null) {
  if (!selection?.isCollapsed || !isText(selection.anchorNode)) return undefined;
  const { anchorNode: node, anchorOffset: offset } = selection;
  return { node, offset, before: node.data.slice(0, offset), after: node.data.slice(offset) };
}

/** The nameless variable that has the caret between its braces. */
export function findEmptyVariable(selection: Selection | null): EmptyVariable | undefined {
  const caret = splitAtCaret(selection);
  if (!caret?.before.endsWith('${') || !caret.after.startsWith('}')) return undefined;
  // In "Hi ${}" with the caret at offset 5, this gives 3 to 6, which covers the dollar sign and
  // both braces.
  return { node: caret.node, startOffset: caret.offset - 2, endOffset: caret.offset + 1 };
}

export function replaceEmptyVariableWithVariable(
  { node, startOffset, endOffset }: EmptyVariable,
  name: string,
  selection: Selection,
): void {
  const variable = formatVariable(name);
  node.replaceData(startOffset, endOffset - startOffset, variable);
  selection.collapse(node, Math.min(startOffset + variable.length, node.length));
}

export function isCaretInsideVariablePattern(editor: IEditor): boolean {
  const caret = splitAtCaret(editor.getDocument().getSelection());
  // With "|" as the caret, `${na|me}` matches. `${a} b|}` doesn't, because a closing brace already
  // stands between the opening and the caret.
  return caret !== undefined && /\$\{[^}]*$/.test(caret.before) && caret.after.includes('}');
}
