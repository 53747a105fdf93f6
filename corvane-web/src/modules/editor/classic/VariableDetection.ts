import { BaseObject } from 'webmail-ravelin';
import { EDITING_MARK, type Editor, type EditorPluginClass } from 'webmail-ravelin/editor';
import type { VariableContext } from '../variables/variablePlugin.ts';
import {
  formatVariable,
  getMatchedAllVariables,
  VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME,
} from '../variables/variableSyntax.ts';

const detectionDelayMs = 300;
const variableSelector = `.${VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME}`;

interface Replacement {
  /** Character offsets in the text, the end exclusive. */
  start: number;
  end: number;
  variable: string;
}

/** The text with spans for its variables, which can't be edited inside. */
function buildVariableFragment(text: string, replacements: Replacement[], doc: Document) {
  const fragment = doc.createDocumentFragment();
  let position = 0;
  const addText = (end?: number) => {
    const part = text.slice(position, end);
    if (part) fragment.append(part);
  };
  for (const { start, end, variable } of replacements.toSorted((a, b) => a.start - b.start)) {
    addText(start);
    const span = doc.createElement('span');
    span.className = VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME;
    span.contentEditable = 'false';
    // Mails hold variables as plain text, for whichever editor opens them next.
    span.setAttribute(EDITING_MARK, 'unwrap');
    span.textContent = formatVariable(variable);
    fragment.append(span);
    position = end;
  }
  addText();
  return { fragment, nodes: [...fragment.childNodes] };
}

export interface VariableDetector {
  plugin: EditorPluginClass;
  /** Call it when the variables of the context have changed. */
  detect(): void;
}

/** Makes the variables that the mail merge knows indivisible, and reports all that the text uses. */
export function createVariableDetection(
  getContext: () => VariableContext | undefined,
): VariableDetector {
  let editor: Editor | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let reported: string | undefined;

  function detect(): void {
    clearTimeout(timer);
    const context = getContext();
    if (!editor || (!context && reported === undefined)) return;
    if (editor.getKeyNav().isComposition()) {
      detectSoon();
      return;
    }
    const known = new Set(context?.names);
    const found = new Set<string>();
    for (const span of editor.getBody().querySelectorAll(variableSelector)) {
      const name = getMatchedAllVariables(span.textContent)[0]?.name;
      if (name === undefined || !known.has(name)) replaceBeforeCaret(span, ...span.childNodes);
      else found.add(name);
    }
    for (const text of listTexts(editor.getBody())) wrapVariables(text, known, found);
    const previous = reported;
    const names = [...found];
    reported = context && JSON.stringify(names);
    if (reported !== previous) context?.onDetect?.(names);
  }

  function detectSoon(): void {
    clearTimeout(timer);
    timer = setTimeout(detect, detectionDelayMs);
  }

  class VariableDetection extends BaseObject {
    static override className = 'VariableDetection';
    declare private observer: MutationObserver;

    initPlugin(target: Editor): void {
      editor = target;
      detect();
      this.observer = new MutationObserver(() => getContext() && detectSoon());
      const watched = { childList: true, subtree: true, characterData: true };
      this.observer.observe(target.getBody(), watched);
    }

    override dispose(): void {
      clearTimeout(timer);
      this.observer?.disconnect();
      editor = undefined;
      super.dispose();
    }
  }
  return { plugin: VariableDetection, detect };
}

function listTexts(body: HTMLElement): Text[] {
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (text.data.includes('${') && !text.parentElement?.closest(variableSelector)) {
      texts.push(text);
    }
  }
  return texts;
}

/** A caret right behind the node stays behind what replaces it; `replaceWith` would leave it in front. */
function replaceBeforeCaret(node: ChildNode, ...replacements: Node[]): void {
  node.before(...replacements);
  node.remove();
}

function wrapVariables(text: Text, known: ReadonlySet<string>, found: Set<string>): void {
  const matches = getMatchedAllVariables(text.data);
  for (const { name } of matches) found.add(name);
  const replacements = matches
    .filter(({ name }) => known.has(name))
    .map(({ index, text: { length }, name }) => ({
      start: index,
      end: index + length,
      variable: name,
    }));
  if (replacements.length === 0) return;
  const doc = text.ownerDocument;
  const selection = doc.getSelection();
  const caret = selection?.anchorNode === text ? selection.anchorOffset : undefined;
  const { fragment, nodes } = buildVariableFragment(text.data, replacements, doc);
  replaceBeforeCaret(text, fragment);
  if (caret !== undefined) placeCaret(selection, nodes, caret);
}

/** The caret stays where it was in the text, but never inside a variable. */
function placeCaret(selection: Selection | null, nodes: readonly ChildNode[], caret: number): void {
  let rest = caret;
  for (const node of nodes) {
    const length = node.textContent?.length ?? 0;
    if (rest <= length) {
      if (node.nodeType === Node.TEXT_NODE) selection?.collapse(node, rest);
      else
        selection?.setPosition(
          node.parentNode,
          [...(node.parentNode?.childNodes ?? [])].indexOf(node) + 1,
        );
      return;
    }
    rest -= length;
  }
}
