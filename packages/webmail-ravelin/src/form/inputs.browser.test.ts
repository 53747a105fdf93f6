/*
 * Sends synthetic key, mouse and pointer events to a focus input, a press tracker and a drag
 * handle, and checks which commands come out. Handlers run during the dispatch, so each result can
 * be read on the next line without waiting. Locking is tested both in the middle of a press and
 * before a drag.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Morphing } from '../mouse/Morphing.ts';
import { MouseDownUpNav } from '../mouse/pressNavs.ts';
import { tableFocusInputTpl } from '../templates/editorChrome.ts';
import { FocusInput } from './FocusInput.ts';

beforeEach(() => document.body.replaceChildren());

/**
 * False means that a handler cancelled the key, or that there was no node to send it to.
 */
function press(node: Element | null, keyCode: number, modifiers: KeyboardEventInit = {}): boolean {
  const init = { keyCode, bubbles: true, cancelable: true, ...modifiers };
  return node?.dispatchEvent(new KeyboardEvent('keydown', init)) ?? false;
}

test('keys in a focus input are commands, and what is pasted is reported once', () => {
  document.body.innerHTML = tableFocusInputTpl();
  const input = new FocusInput({ cfg_dom_node: document.body.firstElementChild as HTMLElement });
  const heard: string[] = [];
  input.on('KeyCommand', ({ command }) => heard.push(command));
  input.on('PasteCommand', (text) => heard.push(text));
  input.focus();
  const field = document.activeElement;

  const isAllowed = [press(field, 46), press(field, 65), press(field, 67, { ctrlKey: true })];
  // The first key becomes `removeSelection`. The second is cancelled without a command, and
  // copying keeps the browser's own action.
  expect(isAllowed).toEqual([false, false, true]);
  for (const text of ['first', 'second']) {
    // The shortcut moves the focus to the hidden text area. Inserting text there fires its input
    // event, which reports the text and returns the focus.
    press(field, 86, { ctrlKey: true });
    expect(document.activeElement?.tagName).toBe('TEXTAREA');
    document.execCommand('insertText', false, text);
    expect(document.activeElement).toBe(field);
  }
  // 'second' arrives alone because the text area is emptied after each paste.
  expect(heard).toEqual(['removeSelection', 'copy', 'paste', 'first', 'paste', 'second']);
  expect(input.getInputValue()).toBe('');
  input.dispose();
});

test('a press is followed by one release, wherever that happens', () => {
  document.body.innerHTML = '<i></i>';
  const target = document.body.firstElementChild as HTMLElement;
  const nav = new MouseDownUpNav({ cfg_target: target, cfg_mouseup_target: document });
  const onRelease = vi.fn();
  nav.on('MouseUpCommand', onRelease);
  const dispatch = (node: Element, type: string) =>
    node.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  dispatch(target, 'mousedown');
  expect(nav.isMouseDown()).toBe(1);
  dispatch(document.body, 'mouseup');
  // No press precedes this second release, so it isn't reported.
  dispatch(document.body, 'mouseup');
  expect([nav.isMouseDown(), onRelease.mock.calls.length]).toEqual([0, 1]);

  dispatch(target, 'mousedown');
  // Locking during a press ends it, and the next press is ignored until the lock is lifted.
  nav.setLock(1);
  expect(nav.isMouseDown()).toBe(0);
  dispatch(target, 'mousedown');
  expect(nav.isMouseDown()).toBe(0);
  nav.setLock(0);
  dispatch(target, 'mousedown');
  expect(nav.isMouseDown()).toBe(1);
  nav.dispose();
});

test('a handle that is locked can not be dragged', () => {
  const steps: string[] = [];
  class Resizing extends Morphing {
    override _beforeMorphing = () => void steps.push('before');
    override _doMorphing = () => void steps.push('do');
    override _afterMorphing = () => void steps.push('after');
  }
  document.body.innerHTML = '<i></i>';
  const handle = document.body.firstElementChild as HTMLElement;
  const resizing = new Resizing({ cfg_trigger: handle, cfg_cursor: 'e-resize' });
  const drag = () => {
    // The first and last moves lie outside the press and must not add a step.
    for (const type of ['pointermove', 'pointerdown', 'pointermove', 'pointerup', 'pointermove']) {
      handle.dispatchEvent(new PointerEvent(type, { button: 0 }));
    }
  };
  drag();
  expect(steps).toEqual(['before', 'do', 'after']);
  resizing.setLock(1);
  drag();
  // Still the 3 steps of the first drag.
  expect([steps.length, handle.style.cursor]).toEqual([3, 'default']);
  resizing.setLock(0);
  expect(handle.style.cursor).toBe('e-resize');
  resizing.dispose();
});
