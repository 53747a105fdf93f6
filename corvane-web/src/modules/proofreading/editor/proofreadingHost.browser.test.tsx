/*
 * Runs proofreading on a real editor in a browser, with a checker that looks for known
 * misspellings. `startProofreading` builds the editor and the host, and the tests then type, undo,
 * ignore and accept while comparing the issues and their underlines with the page. Results arrive
 * later than the edits, so expectations about issues poll. The last test makes random edits with
 * delayed results and checks after each step that the underlines shown still stand on mistakes.
 */
import { toggleBold } from 'roosterjs-content-model-api';
import { redo, undo } from 'roosterjs-content-model-core';
import { describe, expect, it, onTestFinished } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderEditor } from '#web/modules/editor/testing/renderEditor.tsx';
import {
  correctMistakes,
  createMistakeChecker,
  mistakePattern,
} from '../testing/createMistakeChecker.ts';
import { createEditorProofreadingHost } from './createEditorProofreadingHost.ts';

async function startProofreading(html: string) {
  const editor = await renderEditor(html);
  const mistakes = createMistakeChecker();
  const host = createEditorProofreadingHost({
    editor,
    checkers: [mistakes.checker],
    initialEnabledCheckerIds: [mistakes.checker.id],
  });
  onTestFinished(host.dispose);
  const { runtime, presentationPort } = host;
  const listIssues = () => runtime.value.issues.map(({ original }) => original);

  /** What the underlines stand on, as the page shows it. */
  function readUnderlined(): string[] {
    const { root } = editor;
    const container = root.getBoundingClientRect();
    // Reads the words back from the page rather than from the issues, so a shifted underline shows
    // up as wrong text. The points lie one pixel inside the first and last rectangle, at half
    // height, so that the caret lands at the outer edges of the word. Issues without rectangles
    // add no entry.
    return presentationPort.readIssueRects(runtime.value.issues, root).flatMap(({ rects }) => {
      const [first] = rects;
      const last = rects.at(-1);
      if (!first || !last) return [];
      // The rectangles are relative to the root, while `caretPositionFromPoint` takes viewport
      // coordinates.
      const at = (x: number, y: number) =>
        document.caretPositionFromPoint(container.left + x, container.top + y);
      const start = at(first.left + 1, first.top + first.height / 2);
      const end = at(last.left + last.width - 1, last.top + last.height / 2);
      if (!start || !end) return expect.unreachable('an underline outside the page');
      const range = new Range();
      range.setStart(start.offsetNode, start.offset);
      range.setEnd(end.offsetNode, end.offset);
      return range.toString().replaceAll('\u200b', '');
    });
  }
  const whenFound = (issues: string[]) => expect.poll(listIssues).toEqual(issues);
  const getId = (index: number) => runtime.value.issues[index]?.id ?? '';
  return { ...editor, ...host, mistakes, listIssues, readUnderlined, whenFound, getId };
}

function readShownText(root: HTMLElement): string {
  // biome-ignore lint/performance/useDomNodeTextContent: a line break ends a word
  return root.innerText.replaceAll('\u00a0', ' ');
}

/** Each character with whether it is bold and in a link. */
function readFormats(root: HTMLElement): [character: string, isBold: boolean, isLink: boolean][] {
  // Zero-width spaces are left out, so that an index means the same visible character before and
  // after a correction.
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const formats: ReturnType<typeof readFormats> = [];
  while (walker.nextNode()) {
    const { parentElement, textContent } = walker.currentNode;
    const isIn = (selector: string) => Boolean(parentElement?.closest(selector));
    const text = (textContent ?? '').replaceAll('\u200b', '').replaceAll('\u00a0', ' ');
    for (const character of text) formats.push([character, isIn('b'), isIn('a')]);
  }
  return formats;
}

describe('proofreading an editor', () => {
  it('takes the end of its editor quietly', async () => {
    const { unmount, whenFound } = await startProofreading('<div>teh ship</div>');
    await whenFound(['teh']);
    const errors: unknown[] = [];
    const note = (event: ErrorEvent) => {
      // Keeps the error from being reported elsewhere too; it is judged by the list below.
      event.preventDefault();
      errors.push(event.error);
    };
    window.addEventListener('error', note);
    onTestFinished(() => window.removeEventListener('error', note));
    await unmount();
    // Would reach a listener that was left on the document after the editor had gone.
    document.dispatchEvent(new Event('selectionchange'));
    expect(errors).toEqual([]);
  });

  it('underlines what was typed, and corrects it in one undo step', async () => {
    const { select, text, editor, runtime, readUnderlined, whenFound, getId } =
      await startProofreading('<div>We saw <b>teh</b> ship.</div><div>Hello</div>');
    await whenFound(['teh']);
    select('Hello', 'end');
    await userEvent.keyboard(' to teh crew and I recieve it');
    await whenFound(['teh', 'teh', 'recieve']);
    expect(readUnderlined()).toEqual(['teh', 'teh', 'recieve']);

    // Index 2 is "recieve", the last issue in the text. A single `undo` must bring back both the
    // word and its underline.
    runtime.acceptIssue(getId(2));
    expect(text()).toContain('to teh crew and I receive it');
    await whenFound(['teh', 'teh']);
    undo(editor);
    await whenFound(['teh', 'teh', 'recieve']);
    expect(readUnderlined()).toEqual(['teh', 'teh', 'recieve']);

    // Ignores the second "teh". It must stay hidden through the redo, which corrects "recieve"
    // again and leaves only the first "teh".
    runtime.ignoreIssue(getId(1));
    await whenFound(['teh', 'recieve']);
    redo(editor);
    await whenFound(['teh']);
    runtime.acceptAllIssues();
    // The ignored "teh" stays as typed, since accepting everything covers only the issues still
    // listed.
    expect(text()).toBe('We saw the ship.Hello to teh crew and I receive it');
  });

  it('keeps an ignored issue hidden while those on both sides of it are corrected', async () => {
    const { runtime, text, whenFound, getId } = await startProofreading(
      '<div>To recieve teh ship and recieve it.</div>',
    );
    await whenFound(['recieve', 'teh', 'recieve']);
    runtime.ignoreIssue(getId(1));
    await whenFound(['recieve', 'recieve']);
    // The two corrections surround the ignored word, so neither may include or replace it.
    runtime.acceptAllIssues();
    expect(text()).toBe('To receive teh ship and receive it.');
    // Another issue shows that the text has been checked again.
    runtime.check({ trigger: 'contentChanged' });
    await whenFound([]);
  });

  it("leaves quotes, signatures and others' words alone", async () => {
    const { text, runtime, whenFound, readUnderlined } = await startProofreading(`
      <div>My teh</div>
      <ul><li>Item teh</li><li>Next</li></ul>
      <table><tbody><tr><td>Cell teh</td></tr></tbody></table>
      <div class="corvane-signature"><div>Signed teh</div></div>
      <blockquote class="corvane-quote"><div>Quoted teh</div><table><tbody><tr><td>teh</td></tr></tbody></table></blockquote>`);
    // Three of the six are expected: those in the plain paragraph, the list item and the table
    // cell. The signature and both parts of the quote, including its table, give none.
    await whenFound(['teh', 'teh', 'teh']);
    expect(readUnderlined()).toEqual(['teh', 'teh', 'teh']);
    runtime.acceptAllIssues();
    // Collapses the line breaks and indentation of the HTML above, which would otherwise get in
    // the way of the comparison.
    const shown = text().replace(/\s+/g, ' ');
    for (const part of ['My the', 'Item the', 'Cell the', 'Signed teh', 'Quoted teh']) {
      expect(shown).toContain(part);
    }
  });

  it('underlines text beside a paragraph of the same cell or box', async () => {
    const { whenFound, readUnderlined, runtime, text, getId } = await startProofreading(`
      <table><tbody><tr><td>Cell teh<div>Next teh</div></td></tr></tbody></table>
      <div style="border: 1px solid; padding: 4px">Box teh<div>Inner recieve</div>and teh</div>`);
    // Text directly in a cell or box counts as a paragraph of its own beside the inner `div`, both
    // before and after it.
    await whenFound(['teh', 'teh', 'teh', 'recieve', 'teh']);
    expect(readUnderlined()).toEqual(['teh', 'teh', 'teh', 'recieve', 'teh']);
    // Index 2 is "Box teh". The underlines behind it, and the text on the other side of the inner
    // `div`, must keep their places.
    runtime.acceptIssue(getId(2));
    expect(text()).toContain('Box the');
    await whenFound(['teh', 'teh', 'recieve', 'teh']);
    expect(readUnderlined()).toEqual(['teh', 'teh', 'recieve', 'teh']);
  });

  /** Edits at random while results arrive late and out of order. */
  it.each([3, 11])('keeps every underline on its words, seed %i', async (firstSeed) => {
    let seed = firstSeed;
    const random = (limit: number) => {
      // Makes a run repeatable from its seed: 3 gives 144813 first, which `random(3)` turns into
      // 0. The product stays below 2^53, so the arithmetic is exact.
      seed = (seed * 48_271) % 2_147_483_647;
      return seed % limit;
    };
    const started = await startProofreading(
      '<div>We saw teh ship and <b>recieve</b> it. Then <a href="https://ships.example">teh list</a> came.</div>' +
        '<div>Ask teh crew.</div><ul><li>One teh</li><li>Two</li></ul>',
    );
    const { root, editor, mistakes, runtime, listIssues, readUnderlined, handle } = started;
    await started.whenFound(['teh', 'recieve', 'teh', 'teh', 'teh']);
    // Called only after the first results are in, so the random part starts from correct
    // underlines.
    mistakes.hold();
    const placeCaret = (length: number) => {
      const nodes: Text[] = [];
      const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
      while (walker.nextNode()) nodes.push(walker.currentNode as Text);
      // Without text nodes, `random(0)` gives `NaN`, no node is found and the caret stays where it
      // was.
      const node = nodes[random(nodes.length)];
      if (!node) return;
      const range = new Range();
      const start = random(node.length + 1);
      range.setStart(node, start);
      // A length of 0 gives a caret. A longer selection is cut off at the end of its text node, so
      // it doesn't span two of them.
      range.setEnd(node, Math.min(start + length, node.length));
      editor.focus();
      editor.setDOMSelection({ type: 'range', range, isReverted: false });
    };
    const edits = [
      () => userEvent.keyboard(['teh ', ' teh', 'x', '. ', 'recieve '][random(5)] ?? ''),
      () => userEvent.keyboard(' teh '),
      () => userEvent.keyboard('{Backspace}'),
      () => userEvent.keyboard('{Enter}'),
      () => toggleBold(editor),
      () => undo(editor),
      () => handle.insertHtml('<i>teh</i> cat'),
    ];
    let shown = 0;
    for (let step = 0; step < 40; step += 1) {
      // About one step in three asks for a selection of up to four characters, which the edit then
      // replaces or formats.
      placeCaret(random(3) === 0 ? random(5) : 0);
      await edits[random(edits.length)]?.();
      if (random(2) === 0) runtime.check({ trigger: 'contentChanged' });
      // Delivers held results in random order and often leaves some for later steps, by when the
      // text has changed. The timeout gives each result a turn to take effect before the next.
      while (mistakes.held.length > 0 && random(4) > 0) {
        mistakes.held.splice(random(mistakes.held.length), 1)[0]?.();
        await new Promise((resolve) => setTimeout(resolve));
      }
      const underlined = readUnderlined();
      shown += underlined.length;
      // A text that correction leaves unchanged holds no mistake, so its underline is out of
      // place. Missing underlines are allowed here, because results are still held back.
      expect(underlined.filter((word) => correctMistakes(word) === word)).toEqual([]);
    }
    // Without this, the loop would also pass if no underline had ever been shown.
    expect(shown).toBeGreaterThan(10);

    mistakes.release();
    // With nothing held back any more, a fresh check must find exactly the mistakes that the page
    // shows.
    runtime.check({ trigger: 'contentChanged' });
    const countMistakes = () => (readShownText(root).match(mistakePattern) ?? []).length;
    await expect.poll(() => listIssues().length).toBe(countMistakes());
    expect(readUnderlined()).toHaveLength(countMistakes());
    const before = readFormats(root);
    const shownText = readShownText(root);
    runtime.acceptAllIssues();
    expect(readShownText(root)).toBe(correctMistakes(shownText));
    // Both mistakes are as long as their corrections.
    const after = readFormats(root);
    expect(after).toHaveLength(before.length);
    // Compares the formats at each index where the character stayed the same. In "recieve" only
    // the swapped "i" and "e" are left out; the other letters must keep their bold and link state.
    expect(after.filter(([character], index) => character === before[index]?.[0])).toEqual(
      before.filter(([character], index) => character === after[index]?.[0]),
    );
  });
});
