import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { isJustAskedFor, waitForTypingPause, watchUser, watchUserAndWindow } from './userInput.ts';

beforeEach(() => {
  document.body.innerHTML = '<button>Reply</button><input aria-label="To"><p>Text</p>';
});

const element = (selector: string) => document.querySelector(selector) ?? document.body;

/** Frames repeat their presses on their own elements. */
function pressInFrame(key: string, contentEditable: 'true' | 'false') {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  if (frame.contentDocument) frame.contentDocument.body.contentEditable = contentEditable;
  frame.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
}

it('tells a command that the user still waits for from one left behind', async () => {
  let isAwaited = () => false;
  element('button').addEventListener('click', ({ currentTarget }) => {
    const isBusy = (currentTarget as Element).matches('.ant-btn-loading, [aria-busy]');
    if (!isBusy) isAwaited = watchUser();
  });
  const moveOn = {
    'a click elsewhere': () => userEvent.click(element('p')),
    typing: () => userEvent.keyboard('x'),
  };
  const stay = {
    'a double click': () => userEvent.dblClick(element('button')),
    'a second click on the button while it is busy': async () => {
      element('button').classList.add('ant-btn-loading');
      await userEvent.click(element('button'));
      await userEvent.keyboard('{Enter}');
      element('button').classList.remove('ant-btn-loading');
      element('button').ariaBusy = 'true';
      await userEvent.click(element('button'));
      element('button').ariaBusy = null;
    },
    'the pointer and a modifier key': async () => {
      await userEvent.hover(element('p'));
      await userEvent.keyboard('{Shift}');
    },
  };
  for (const [name, act] of Object.entries({ ...moveOn, ...stay })) {
    await userEvent.click(element('button'));
    await act();
    expect({ name, isAwaited: isAwaited() }).toEqual({ name, isAwaited: name in stay });
  }
});

it.each([
  { name: 'is in another program by now', hadFocus: true, hasFocus: false, isAwaited: false },
  { name: 'has come back from there', hadFocus: true, hasFocus: true, isAwaited: true },
  { name: 'works in a window without focus', hadFocus: false, hasFocus: false, isAwaited: true },
])('opens a window for a user who $name: $isAwaited', async ({ hadFocus, hasFocus, isAwaited }) => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(hadFocus);
  onTestFinished(() => focus.mockRestore());
  await userEvent.click(element('button'));
  const mayOpen = watchUserAndWindow();
  focus.mockReturnValue(hasFocus);
  // The window that opens may belong to the click before.
  expect(mayOpen()).toBe(true);
  vi.advanceTimersByTime(8000);
  expect(mayOpen()).toBe(isAwaited);
});

it('takes only commands for a request to open something', async () => {
  const presses: [name: string, act: () => Promise<void>, isRequest: boolean][] = [
    ['a click on a button', () => userEvent.click(element('button')), true],
    ['a key on a button', () => userEvent.keyboard('{Enter}'), true],
    ['moving on', () => userEvent.keyboard('{Tab}'), false],
    ['a click into a field', () => userEvent.click(element('input')), false],
    ['typing', () => userEvent.keyboard('a'), false],
    ['pasting', () => userEvent.keyboard('{Control>}v{/Control}'), false],
    ['sending from a field', () => userEvent.keyboard('{Control>}{Enter}{/Control}'), true],
    ['the Delete key in a mail', async () => pressInFrame('Delete', 'false'), true],
    ['the Delete key in an editor', async () => pressInFrame('Delete', 'true'), false],
    ['a click on a text', () => userEvent.click(element('p')), true],
    ['text without a field', () => userEvent.keyboard('as I said, {Enter}'), false],
  ];
  for (const [name, act, isRequest] of presses) {
    await act();
    expect({ name, isRequest: isJustAskedFor() }).toEqual({ name, isRequest });
  }
});

it('holds a question back from a user who types, or has clicked into a field to do so', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const press = { mousedown: { detail: 1 }, keydown: { key: 'x' } };
  const dispatch = (type: keyof typeof press, selector: string) => {
    const Type = type === 'keydown' ? KeyboardEvent : MouseEvent;
    element(selector).dispatchEvent(new Type(type, { bubbles: true, ...press[type] }));
  };
  const isHeldBack = async () => {
    const ask = vi.fn();
    void waitForTypingPause().then(ask);
    await vi.advanceTimersByTimeAsync(900);
    const isHeld = ask.mock.calls.length === 0;
    await vi.advanceTimersByTimeAsync(200);
    expect(ask).toHaveBeenCalledOnce();
    return isHeld;
  };
  dispatch('mousedown', 'input');
  expect(await isHeldBack()).toBe(true);
  dispatch('keydown', 'input');
  expect(await isHeldBack()).toBe(true);
  dispatch('mousedown', 'button');
  expect(await isHeldBack()).toBe(false);
});
