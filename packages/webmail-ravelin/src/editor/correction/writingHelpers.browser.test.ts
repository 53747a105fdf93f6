/*
 * Drives editors in a browser by keyboard and mouse, to test smart correction, the spell check and
 * mentions. Each group has a function that builds an editor from HTML in which | is the caret,
 * answers its requests locally, and returns helpers that read what the user would see. Smart
 * corrections and mentions show up after a while and are polled for, whereas the spell check's
 * marks are there as soon as its command returns.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { mouse, pointIn } from 'corvane-testing/device';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { Deferred } from '../../deferred/Deferred.ts';
import type { RavelinEditorConfig } from '../core/RavelinEditor.ts';
import { createTestEditor } from '../testing/createTestEditor.ts';
import type { Editor } from '../types.ts';
import type { CorrectionFeedback, CorrectionRequest } from './corrections.ts';

import '../../styles/index.css';

haveClipboardAlone();

/**
 * Looked up with exact case: 'tehy' is no mistake here, though 'Tehy' is.
 */
const dictionary: Record<string, string> = { teh: 'the', wich: 'which', Tehy: 'They' };

/** What the correction service finds. */
function findMistakes({ content }: CorrectionRequest) {
  // Edits come grouped by dictionary entry, so 'teh' precedes 'wich' even where it comes later in
  // the text.
  const correctResult = content.map((text, index) => ({
    extend: { index: String(index) },
    edits: Object.entries(dictionary).flatMap(([src, tgt]) =>
      [...text.matchAll(new RegExp(`\\b${src}\\b`, 'g'))].map((match) => ({
        pos: String(match.index),
        src,
        tgt,
        type: 'SpellingError',
        confidence: '0.9',
      })),
    ),
  }));
  return { correctResult };
}

function setUp(html: string, config: Partial<RavelinEditorConfig> = {}) {
  const created = createTestEditor(html, config);
  const { editor } = created;
  editor.el.style.cssText = 'position: relative; width: 600px';
  // Without a border, the frame's content starts at the corner of its box, which at() relies on.
  editor.getIframe().style.cssText = 'width: 600px; height: 300px; border: 0';
  return created;
}

/** Where the middle of an element in the text is in the page. */
function at(editor: Editor, element: Element) {
  // Positions in the frame count from its own corner, while the mouse works in the page: 30 in a
  // frame at 100 is 130.
  const frame = editor.getIframe().getBoundingClientRect();
  const { x, y } = pointIn(element);
  return { x: frame.left + x, y: frame.top + y };
}

const undo = '{Control>}z{/Control}';

describe('smart correction', () => {
  const requests: string[][] = [];
  const feedback: CorrectionFeedback[] = [];

  beforeEach(() => {
    // Emptied in place, since the editors' request functions push to this same array.
    requests.length = 0;
    feedback.length = 0;
  });

  function startCorrecting(html: string, config: Partial<RavelinEditorConfig> = {}) {
    // What a test passes in comes last and replaces the defaults; with its own request function,
    // nothing is collected in requests.
    const created = setUp(html, {
      cfg_smartcorrect_request_func(request) {
        requests.push(request.content);
        return Deferred.createResolvedDeferred(findMistakes(request));
      },
      cfg_smartcorrect_feedback: (decision) => void feedback.push(decision),
      ...config,
    });
    const { editor } = created;
    editor.execCommand('smartcorrect', true);
    const getMarks = () => [...editor.getDoc().querySelectorAll('.e_smart_correct_item')];
    /** The words under the marks. */
    const marked = () =>
      getMarks().map((mark) => {
        // A mark is no part of the text, so its word is found by place: the carets nearest to one
        // pixel inside its left and right edges, at half its height, bound the slice.
        const { left, right, top, height } = mark.getBoundingClientRect();
        const doc = editor.getDoc();
        const y = top + height / 2;
        const start = doc.caretPositionFromPoint(left + 1, y);
        const end = doc.caretPositionFromPoint(right - 1, y);
        return start?.offsetNode.nodeValue?.slice(start.offset, end?.offset);
      });
    const openOption = async (index: number) => {
      await mouse.move(at(editor, getMarks()[index] as Element), { button: 'none' });
      const option = '.e_smartcorrect_m_wrap';
      await vi.waitFor(() => expect(editor.el.querySelector(option)).toBeVisible());
      // The option is in the page, not in the frame, so its point needs no offset.
      return (command: string) =>
        mouse.click(pointIn(editor.el.querySelector(`[_clk=${command}]`) as Element));
    };
    return { ...created, marked, openOption };
  }

  test('corrects what the user accepts, and nothing else', async () => {
    const { editor, getMarked, marked, openOption } = startCorrecting('<p>I|</p>');
    await userEvent.keyboard(' know wich mail teh man sent');
    await expect.poll(marked).toEqual(['wich', 'teh']);
    // Marks leave no trace in the content.
    expect(editor.getContent()).toBe('<p>I know wich mail teh man sent</p>');

    await (await openOption(0))('accept_correct');
    expect(getMarked()).toBe('<p>I know which mail teh man sent|</p>');
    await expect.poll(marked).toEqual(['teh']);
    await (await openOption(0))('accept_correct');
    expect(getMarked()).toBe('<p>I know which mail the man sent|</p>');
    // Each accepted correction is one undo step, taken back latest first, and the caret stays at
    // the end.
    await userEvent.keyboard(undo);
    expect(getMarked()).toBe('<p>I know which mail teh man sent|</p>');
    await userEvent.keyboard(undo);
    expect(getMarked()).toBe('<p>I know wich mail teh man sent|</p>');
    await userEvent.keyboard('{Control>}y{/Control}');
    expect(getMarked()).toBe('<p>I know which mail teh man sent|</p>');
    // Position and text are those at the moment of the decision: 'teh' was at 17 and is now at 18,
    // as 'which' is one letter longer.
    expect(feedback).toMatchObject([
      { type: 'accept', src: 'I know wich mail teh man sent', edit: { src: 'wich', pos: '7' } },
      { type: 'accept', src: 'I know which mail teh man sent', edit: { src: 'teh', pos: '18' } },
    ]);
  });

  test('leaves quotes, links and signatures alone, and what the user ignores', async () => {
    const { editor, marked, openOption } = startCorrecting(
      `<p>Is teh old teh?|</p><p><a href="https://x.example">teh</a></p><div class="own">teh</div>
       <blockquote><p>teh <b>wich</b></p></blockquote>`,
      { cfg_unchecked_selector: '.own' },
    );
    await expect.poll(marked).toEqual(['teh', 'teh']);
    // The link, the signature and the quoted mail are not sent, and neither is the blank text
    // between the elements.
    expect(requests).toEqual([['Is teh old teh?']]);
    await (await openOption(1))('ignore_correct');
    // Ignoring one 'teh' takes away the other's mark too, and at once, so there is no polling.
    expect(marked()).toEqual([]);
    await userEvent.keyboard(' So wich teh');
    // The service still finds all three 'teh', but the ignored word is filtered out of its answer.
    await expect.poll(marked).toEqual(['wich']);
    expect(editor.getBody().textContent).toContain('Is teh old teh? So wich teh');
    expect(feedback).toMatchObject([{ type: 'ignore', edit: { src: 'teh', tgt: 'the' } }]);
    editor.execCommand('smartcorrect', false);
    expect(marked()).toEqual([]);
  });

  test('keeps the marks at their words, and drops one whose word is being changed', async () => {
    const { editor, marked } = startCorrecting('<p>A|</p><p>Not wich one of teh</p>');
    await expect.poll(marked).toEqual(['wich', 'teh']);
    await userEvent.keyboard('bove{Enter}{Enter}');
    await expect.poll(marked).toEqual(['wich', 'teh']);
    // The 'y' turns 'teh' into 'tehy', which is another word, so the old edit must go.
    await userEvent.keyboard('{ArrowDown}{End}y');
    await expect.poll(marked).toEqual(['wich']);
    expect(editor.getBody().lastElementChild?.textContent).toBe('Not wich one of tehy');
  });

  test('waits for an input method, and reports an outage once', async () => {
    const onError = vi.fn();
    const request = vi.fn(() => Deferred.createRejectedDeferred());
    const { editor } = startCorrecting('<p>A|</p>', { cfg_smartcorrect_request_func: request });
    editor.off('ShowErrorTips');
    editor.on('ShowErrorTips', onError);
    // The DevTools protocol is used because simulated key presses open no composition.
    const compose = (text: string) =>
      cdp().send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
    await compose('n');
    // The composition stays open for 2.3 seconds, and no request may go out in that time.
    await new Promise((resolve) => setTimeout(resolve, 2300));
    expect(request).not.toHaveBeenCalled();
    await cdp().send('Input.insertText', { text: '你' });
    await expect.poll(() => request.mock.calls.length).toBe(1);
    await userEvent.keyboard('teh');
    await expect.poll(() => request.mock.calls.length).toBe(2);
    // Both requests fail, but hasFailed stays true after the first, so the second is silent.
    expect(onError).toHaveBeenCalledOnce();
  });
});

describe('the spell check', () => {
  const requests: string[][] = [];

  beforeEach(() => {
    requests.length = 0;
  });

  function startChecking(html: string) {
    const created = setUp(html, {
      cfg_spellcheck_request_func(words) {
        requests.push(words);
        const found = words.filter((word) => dictionary[word]);
        return Deferred.createResolvedDeferred(
          Object.fromEntries(found.map((word) => [word, [dictionary[word], 'other']])),
        );
      },
    });
    const { editor } = created;
    // Unlike the smart correction's marks, these are elements around the words in the text itself.
    const getMarks = () => [...editor.getBody().querySelectorAll('.e_spellcheck_typo')];
    const marked = () => getMarks().map((mark) => mark.textContent);
    const openMenu = async (index: number) => {
      await mouse.click(at(editor, getMarks()[index] as Element));
      await vi.waitFor(() => expect(document.querySelector('.e_spell_m_wrap')).toBeVisible());
    };
    return { ...created, marked, openMenu };
  }

  test('marks words on demand, and corrects one in one undo step', async () => {
    const html = `<p>Ask 'teh' man <b>wi|ch</b> Tehy sent</p><p>teh <a href="https://x.example">teh</a></p>`;
    const { editor, getMarked, marked, openMenu } = startChecking(html);
    const before = getMarked();
    editor.execCommand('spellcheck');
    // Each word is asked for once and without its quotes, though 'teh' occurs twice outside the
    // link.
    expect(requests).toEqual([['Ask', 'teh', 'man', 'wich', 'Tehy', 'sent']]);
    expect(marked()).toEqual(["'teh'", 'wich', 'Tehy', 'teh']);
    expect(getMarked()).toBe(before);

    await openMenu(0);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    // Only the word inside the quotes is replaced, although the mark spans them, and the other
    // 'teh' stays.
    expect(editor.getContent()).toBe(html.replace('|', '').replace("'teh'", "'the'"));
    expect(marked()).toEqual(['wich', 'Tehy', 'teh']);
    await userEvent.keyboard(undo);
    // One undo brings back the mark along with the word.
    expect(editor.getContent()).toBe(html.replace('|', ''));
    expect(marked()).toEqual(["'teh'", 'wich', 'Tehy', 'teh']);

    await openMenu(3);
    await mouse.click(pointIn(document.querySelector('[_clk=ignore]') as Element));
    // Ignoring the last 'teh' also clears the quoted one, as the quotes don't count.
    expect(marked()).toEqual(['wich', 'Tehy']);
    editor.execCommand('spellcheck');
    expect(requests.at(-1)).not.toContain('teh');
  });

  test('marks stay with their words, and are not copied', async () => {
    const { editor, getMarked, marked } = startChecking('<p>Not wich|</p><p><br></p>');
    editor.execCommand('spellcheck');
    await userEvent.keyboard(' one');
    expect([marked(), getMarked()]).toEqual([['wich'], '<p>Not wich one|</p><p><br></p>']);
    await userEvent.keyboard('{Control>}{ArrowLeft}{/Control}{ArrowLeft}s');
    expect([marked(), getMarked()]).toEqual([[], '<p>Not wichs| one</p><p><br></p>']);
    await userEvent.keyboard('{Backspace}');
    await userEvent.keyboard('{Home}{Shift>}{End}{/Shift}{Control>}c{/Control}{ArrowDown}');
    editor.execCommand('spellcheck');
    await userEvent.keyboard('{Control>}v{/Control}');
    await vi.waitFor(() =>
      expect(editor.getContent()).toBe('<p>Not wich one</p><p>Not wich one<br></p>'),
    );
    // getContent would not show a mark, so the paragraph's own HTML is searched.
    expect(editor.getBody().lastElementChild?.innerHTML).not.toContain('dotted');
  });

  test('says when there is nothing wrong', () => {
    const { editor } = startChecking('<p>All is well 你好</p>');
    editor.execCommand('spellcheck');
    expect(document.querySelector('.e_title_tips_prompt')?.textContent).toMatch(/^No spelling/);
  });
});

describe('mentions', () => {
  const people = ['Ann Smith', 'Anna Berg', 'Bo Chen'].map((name) => ({
    value: name,
    name,
    email: `${name.split(' ')[0]?.toLowerCase()}@example.com`,
  }));

  function startMentioning(html: string) {
    const searches: string[] = [];
    const created = setUp(html, {
      async cfg_search_recipient_func({ keyword }) {
        searches.push(keyword);
        // The empty keyword right after the '@' fits everyone, and 'Ann' fits Anna too.
        return people.filter(({ name }) => name.startsWith(keyword));
      },
    });
    const menu = () => document.querySelector('.e_rcp_m_wrap');
    const suggested = () =>
      [...(menu()?.querySelectorAll('.e_rcp_m_name') ?? [])].map((name) => name.textContent);
    return { ...created, searches, menu, suggested };
  }

  test('a recipient comes into the text by keyboard, and goes by one undo', async () => {
    const { getMarked, searches, suggested, menu } = startMentioning('<p>Ask|</p>');
    await userEvent.keyboard(' @');
    await expect.poll(suggested).toEqual(['Ann Smith', 'Anna Berg', 'Bo Chen']);
    await userEvent.keyboard('Ann');
    await expect.poll(suggested).toEqual(['Ann Smith', 'Anna Berg']);
    expect(getMarked()).toBe('<p>Ask @Ann|</p>');
    // The first entry is selected to begin with, so one step down is Anna.
    await userEvent.keyboard('{ArrowDown}{Enter}ok');
    const link = '<a href="mailto:anna@example.com">@Anna Berg</a>';
    expect(getMarked()).toBe(`<p>Ask ${link}&nbsp;ok|</p>`);
    await expect.poll(menu).toBeNull();
    expect(searches).toEqual(['', 'A', 'An', 'Ann']);
    // The first undo takes back 'ok', the second the link with its blank, which leaves what was
    // typed before.
    await userEvent.keyboard(undo + undo);
    expect(getMarked()).toBe('<p>Ask @Ann|</p>');
  });

  test('the menu goes when nobody is meant', async () => {
    const { getMarked, suggested, menu } = startMentioning('<p>A|</p>');
    await userEvent.keyboard('t @');
    await expect.poll(suggested).toHaveLength(3);
    // After a blank and a digit nobody fits, so Enter must start a paragraph and not pick an
    // entry.
    await userEvent.keyboard(' 5{Enter}');
    await expect.poll(menu).toBeNull();
    expect(getMarked()).toBe('<p>At @ 5</p><p>|<br></p>');
  });
});
