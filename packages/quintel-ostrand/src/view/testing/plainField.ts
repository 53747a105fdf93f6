/*
 * Puts two editors behind one interface, a contenteditable element that the browser edits by
 * itself and the document editor, so that a test can do the same in both and compare what they
 * show. State is expressed as paragraph texts plus paragraph and offset pairs, which hides that
 * one side is read from the DOM and its selection and the other from the controller's value.
 * getLetter works on either, as it needs only the paragraph elements.
 */
import { onTestFinished } from 'vitest';
import type { EngineController } from '../../engine/index.ts';
import type { AnyPoint } from '../../model/index.ts';
import { OSTRAND_EMPTY, Selector } from '../dom/Selector.ts';

/** What a user sees of a text field: its paragraphs, and the ends of the selection in them. */
export interface FieldState {
  text: string[];
  /**
   * A paragraph of -1 means that the end was not found in a paragraph of the field.
   */
  anchor: [paragraph: number, offset: number];
  focus: [paragraph: number, offset: number];
}

/** A text field to do the same in as in another one. */
export interface Field {
  paragraphs(): Element[];
  placeCaret(paragraph: number, offset: number): Promise<void>;
  read(): FieldState;
}

const ignored = new RegExp(OSTRAND_EMPTY, 'g');

function* findTexts(element: Element): Generator<Text> {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) yield node as Text;
}

/** Where a letter is on the screen. */
export function getLetter(field: Field, paragraph: number, offset: number): DOMRect {
  const element = field.paragraphs()[paragraph];
  // Counts down through the text nodes until the offset falls inside one. With nodes 'ab' and
  // 'cd', offset 3 leaves 1 after the first node, so the box is that of 'd'.
  let rest = offset;
  for (const text of element ? findTexts(element) : []) {
    if (rest < text.length) {
      const range = document.createRange();
      range.setStart(text, rest);
      range.setEnd(text, rest + 1);
      return range.getBoundingClientRect();
    }
    rest -= text.length;
  }
  // An offset behind the last letter, or an empty paragraph, gives the box of the whole paragraph;
  // a paragraph that does not exist gives an empty box at 0, 0.
  return element?.getBoundingClientRect() ?? new DOMRect();
}

/** A field that the browser edits by itself. */
export function createPlainField(texts: readonly string[], cssText: string): Field {
  const root = document.createElement('div');
  root.contentEditable = 'true';
  root.spellcheck = false;
  root.style.cssText = `position: relative; white-space: pre-wrap; outline: none; ${cssText}`;
  for (const text of texts) {
    const block = document.createElement('div');
    block.dir = 'auto';
    // An empty div would have no height and no line for the caret, so a line break holds it open.
    block.append(text === '' ? document.createElement('br') : text);
    root.append(block);
  }
  document.body.append(root);
  // Removes the field even if the test fails, so it cannot shift the layout of a later one.
  onTestFinished(() => root.remove());

  const readText = (node: Node): string => {
    if (node instanceof Text) return node.data;
    const children = [...node.childNodes];
    // The last line break only holds the line open.
    const shown = children.at(-1)?.nodeName === 'BR' ? children.slice(0, -1) : children;
    return shown.map((child) => (child.nodeName === 'BR' ? '\n' : readText(child))).join('');
  };
  const locate = (node: Node | null, offset: number): [number, number] => {
    const blocks = [...root.children];
    // The browser may report the root itself, with an offset that counts child elements. The
    // minimum keeps an offset behind the last child on the last paragraph.
    if (node === root) return [Math.min(offset, blocks.length - 1), 0];
    const index = blocks.findIndex((block) => block.contains(node));
    const block = blocks[index];
    if (!block || !node) return [-1, 0];
    const range = document.createRange();
    range.setStart(block, 0);
    // The length of the text from the start of the paragraph to the point turns a nested node and
    // its own offset into one offset for the paragraph.
    range.setEnd(node, offset);
    return [index, range.toString().length];
  };
  return {
    paragraphs: () => [...root.children],
    async placeCaret(paragraph, offset) {
      root.focus();
      const block = root.children[paragraph];
      // The caret goes into the first text node. An empty paragraph starts with a line break
      // instead, and there the caret is set on the block.
      const text = block?.firstChild;
      if (text instanceof Text) getSelection()?.collapse(text, offset);
      else getSelection()?.collapse(block ?? root, 0);
    },
    read() {
      const selection = getSelection();
      return {
        text: [...root.children].map((block) => readText(block).replaceAll('\u00a0', ' ')),
        anchor: locate(selection?.anchorNode ?? null, selection?.anchorOffset ?? 0),
        focus: locate(selection?.focusNode ?? null, selection?.focusOffset ?? 0),
      };
    },
  };
}

/** The document editor as such a field. */
export function asField(editor: {
  controller: EngineController;
  root: HTMLElement;
  placeCaret: (paragraph: number, offset: number) => Promise<void>;
}): Field {
  const { controller, root, placeCaret } = editor;
  const paragraphs = () => [...root.querySelectorAll(`[${Selector.leafBlock}]`)];
  return {
    paragraphs,
    placeCaret,
    read() {
      const { document, selection } = controller.value;
      const locate = (point: AnyPoint): [number, number] => {
        const index = document.nodes.findIndex(
          (node) => node.key === document.getClosestBlockFromPoint(point.key)?.key,
        );
        // A point at the edge of a node has no text offset and counts as 0.
        return [index, point.isTextPoint ? point.offset : 0];
      };
      return {
        text: paragraphs().map((block) => block.textContent.replace(ignored, '')),
        anchor: locate(selection.anchor),
        focus: locate(selection.focus),
      };
    },
  };
}
