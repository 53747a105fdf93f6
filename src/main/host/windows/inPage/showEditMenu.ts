/*
 * Builds a small menu inside the frame, follows mouse and keyboard while it is open, and passes
 * the chosen command to `run`. Only the function's text reaches the frame, so it can use nothing
 * but its parameters and the page's globals, and the imports have to remain types. Rows, highlight
 * and closing share the list of enabled choices and one abort signal, which removes the listeners
 * on the window together.
 */
import type { EditCommand, PageLabels } from '../../hostTypes.ts';
import type { PageElement, PageEvent, PageGlobals } from './pageGlobals.ts';

/**
 * Shows Cut, Copy and Paste at a context-menu event. The menu never takes the focus, so the field
 * keeps its selection and sees no blur. Runs in the page, as text.
 */
export function showEditMenu(
  event: PageEvent,
  items: readonly { command: EditCommand; isEnabled: boolean }[],
  labels: PageLabels,
  run: (command: EditCommand) => void,
): void {
  const page = globalThis as unknown as PageGlobals;
  const { document } = page;
  const open = new AbortController();
  const listening = { capture: true, signal: open.signal };
  const host = document.createElement('div');
  // With `display: contents` the host has no box and doesn't shift the page's layout. The page's
  // colour scheme is let through again for `light-dark` below.
  host.style.cssText = 'all: initial; display: contents; color-scheme: inherit';
  const menu = document.createElement('div');
  menu.setAttribute('role', 'menu');
  // A manual popover neither closes by itself nor closes those of the page, so all closing is done
  // here.
  menu.setAttribute('popover', 'manual');
  menu.style.cssText = `inset: auto; margin: 0; padding: 4px; min-width: 128px; user-select: none;
    font: 14px/28px 'Inter Variable', system-ui, sans-serif; cursor: default; border-radius: 8px;
    color: light-dark(#1b1f26, #e8eaed); background: light-dark(#fff, #2a2d33);
    border: 1px solid #8884; box-shadow: 0 4px 16px #0003`;

  // Holds enabled rows only, so the arrow keys skip the others. `active` is an index into it, or
  // -1 for none.
  const choices: { row: PageElement; command: EditCommand }[] = [];
  let active = -1;
  function highlight(index: number): void {
    active = index;
    for (const [place, { row }] of choices.entries()) {
      row.style.background = place === index ? '#8883' : '';
    }
  }
  function close(): void {
    open.abort();
    host.remove();
  }
  function choose(): void {
    // Read before closing; if no row is active, Enter merely closes the menu.
    const choice = choices[active];
    close();
    if (choice) run(choice.command);
  }

  for (const { command, isEnabled } of items) {
    const row = document.createElement('div');
    row.setAttribute('role', 'menuitem');
    row.setAttribute('aria-disabled', String(!isEnabled));
    row.style.cssText = `padding: 0 12px; border-radius: 4px; opacity: ${isEnabled ? 1 : 0.4}`;
    row.textContent = labels[command];
    // `push` returns the new length. With Cut and Copy disabled, both get -1 and Paste gets 0;
    // hovering a row with -1 clears the highlight.
    const index = isEnabled ? choices.push({ row, command }) - 1 : -1;
    row.addEventListener('mousemove', () => highlight(index));
    row.addEventListener('click', (click) => {
      highlight(index);
      if (click.isTrusted && isEnabled) choose();
    });
    menu.append(row);
  }
  // The page must not take a press on the menu for a click outside its own pop-ups.
  for (const type of ['pointerdown', 'mousedown']) {
    const handlePress = (press: PageEvent) => {
      // From outside the closed shadow root, a press on a row appears as one on the host.
      if (!press.composedPath().includes(host)) return close();
      press.stopImmediatePropagation();
      // Moving the focus is the default action of `mousedown`; prevented, the field keeps focus
      // and selection.
      if (type === 'mousedown') press.preventDefault();
    };
    page.addEventListener(type, handlePress, listening);
  }
  menu.addEventListener('click', (click) => click.stopImmediatePropagation());
  for (const type of ['blur', 'wheel', 'resize', 'contextmenu']) {
    page.addEventListener(type, close, listening);
  }
  const handleKey = (press: PageEvent) => {
    if (!press.isTrusted) return;
    // From -1 it goes to the first row, from the last back to the first. At least one item must be
    // enabled, or the remainder is no number.
    if (press.key === 'ArrowDown') highlight((active + 1) % choices.length);
    else if (press.key === 'ArrowUp') highlight((active > 0 ? active : choices.length) - 1);
    else if (press.key === 'Enter') choose();
    else {
      // Other keys close the menu and still reach the page, so typing goes on. Escape is used up
      // here and closes nothing else.
      close();
      if (press.key !== 'Escape') return;
    }
    press.preventDefault();
    press.stopImmediatePropagation();
  };
  page.addEventListener('keydown', handleKey, listening);

  host.attachShadow({ mode: 'closed' }).append(menu);
  // Everything outside a modal dialog is inert.
  (document.querySelector('dialog:modal') ?? document.documentElement).append(host);
  // The menu has a size only once it is shown, so it is placed afterwards.
  menu.showPopover();
  // A frame can be larger than what the window shows of it.
  const { clientX, clientY, screenX, screenY } = event;
  // Example: a click at 800 in the frame and 1000 on the screen, in a window from 100 to 1100,
  // leaves 100 to its right, so the limit is 900. A menu 140 wide then starts at 760.
  const right = Math.min(page.innerWidth, clientX + page.screenX + page.outerWidth - screenX);
  const bottom = Math.min(page.innerHeight, clientY + page.screenY + page.outerHeight - screenY);
  menu.style.left = `${Math.max(0, Math.min(clientX, right - menu.offsetWidth))}px`;
  menu.style.top = `${Math.max(0, Math.min(clientY, bottom - menu.offsetHeight))}px`;
}
