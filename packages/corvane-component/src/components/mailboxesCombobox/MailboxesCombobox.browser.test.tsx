/*
 * Drives the combobox in a real browser and checks the recipient lists that come out.
 * `renderFields` mounts two fields and a text area; its `to` and `cc` read the lists stored by the
 * latest render, as local parts joined by spaces. The text area is also the way into and out of
 * the clipboard: `copyText` cuts text from it, and tests paste there to see what a field copied.
 * Compositions and mouse sweeps are sent through the DevTools protocol, other input through
 * `userEvent`. Steps within a test build on the list and focus that the steps before them left.
 */
import { tokens } from 'corvane-design-tokens';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { createRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp, type Locator, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { haveClipboardAlone } from '../../testing/haveClipboardAlone.ts';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import {
  MailboxesCombobox,
  type MailboxesComboboxHandle,
  type MailboxesComboboxProps,
} from './index.ts';

haveClipboardAlone();

const mailbox = (local: string) => ({ addr: `${local}@x.example`, name: local });
const locals = (list: MailBoxDisplayItem[]) =>
  list.map(({ addr }) => addr.replace('@x.example', '')).join(' ');

/**
 * `initial` takes local parts separated by spaces, so `a b` starts a field with two mailboxes.
 */
type FieldProps = Partial<MailboxesComboboxProps> & { initial?: string };

/** Two recipient fields and a text area, as a mail that is being written has them. */
async function renderFields({ to = {}, cc = {} }: { to?: FieldProps; cc?: FieldProps } = {}) {
  // Filled by label on every render. Tests must read it after an action, which is why `to` and
  // `cc` are functions and not values.
  const lists: Record<string, MailBoxDisplayItem[]> = {};
  // Both fields report to this one mock, so it alone does not tell which of them copied.
  const copied = vi.fn();
  function Field({ label, initial = '', ...others }: FieldProps & { label: string }) {
    // Splitting an empty string gives one empty part, which the filter drops, so a field without
    // `initial` starts empty.
    const [value, setValue] = useState(() => initial.split(' ').filter(Boolean).map(mailbox));
    lists[label] = value;
    return (
      <MailboxesCombobox
        aria-label={label}
        value={value}
        onChange={setValue}
        onCopyToClipboard={copied}
        {...others}
      />
    );
  }
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <div style={{ width: 700, padding: 20 }}>
        <Field label="To" {...to} />
        <Field label="Cc" {...cc} />
        <textarea aria-label="Body" />
      </div>
    </KitThemeProvider>,
  );
  const input = (label: string) => screen.getByRole('combobox', { name: label });
  const field = (label: string) => screen.getByRole('grid', { name: label });
  // Without `exact`, the name `p1` would also match `p10` to `p19`.
  const tag = (name: string, label = 'To') =>
    field(label).getByRole('gridcell', { name, exact: true });
  return {
    screen,
    input,
    field,
    tag,
    copied,
    to: () => locals(lists.To ?? []),
    cc: () => locals(lists.Cc ?? []),
    lists,
  };
}

/**
 * Searches the whole page, so helpers can use it without the result of `renderFields`, though the
 * fields must be rendered first.
 */
const body = () => page.getByRole('textbox', { name: 'Body' });

/** Begins a composition, as an input method does while a user still chooses the characters. */
const compose = (text: string) =>
  cdp().send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });

/** Enters text as an input method does, which gets Enter and Backspace to itself until the end. */
async function typeByInputMethod(text: string) {
  // Opens the composition with a part of the text, for example `fix` of `fixed-`. The second call
  // replaces that part with the whole text.
  await compose(text.slice(0, 3));
  // These keys are pressed while the composition is open. A field that acted on them would enter
  // or delete something too early, and the lists expected later would not match.
  await userEvent.keyboard('{Enter}{Backspace}');
  await compose(text);
  // Commits the text in place of the composed one and so ends the composition. An Enter pressed
  // after this belongs to the field again.
  await cdp().send('Input.insertText', { text });
}

/** Leaves a text in the clipboard, as copying it from another program would. */
async function copyText(text: string) {
  // Cutting leaves the text area empty for later checks of its value. The focus stays there too,
  // and tests that go on with Shift and Tab start from it.
  await body().fill(text);
  await body().click();
  await userEvent.keyboard('{Control>}ax{/Control}');
}

/** Moves the real mouse with its button held. */
async function sweep(from: { x: number; y: number }, to: { x: number; y: number }) {
  // The protocol counts from the corner of the whole page, but boxes are measured within the frame
  // that the tests run in, so the offset of the frame is added. Without a frame the offset is 0.
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const send = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', { x, y }: typeof from) =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      x: frame.left + x,
      y: frame.top + y,
      button: 'left',
      buttons: type === 'mouseReleased' ? 0 : 1,
      clickCount: 1,
    });
  await send('mousePressed', from);
  // Stops halfway, so that the field sees two moves with the button held: from x 100 to 300 they
  // arrive at 200 and 300.
  await send('mouseMoved', { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
  await send('mouseMoved', to);
  await send('mouseReleased', to);
}

const boxOf = (locator: Locator) => locator.element().getBoundingClientRect();

/**
 * The names run from `p0` to `p29`.
 */
const thirty = Array.from({ length: 30 }, (_, index) => `p${index}`);

describe('a whole job', () => {
  // Each row does the same job with another way of typing. Enter and shortcuts after the text are
  // real keys in both.
  it.each([
    ['the mouse and keys', (text: string) => userEvent.keyboard(text)],
    ['the mouse and an input method', typeByInputMethod],
  ])('is done with %s', async (_, type) => {
    const { input, tag, to, cc, screen } = await renderFields();
    await copyText(thirty.map((local) => `${local}@x.example`).join('; '));
    await input('To').click();
    await type('first@x.example');
    // Enter leaves the input open behind `first`, so the paste lands there. The thirty addresses
    // become tags without another Enter.
    await userEvent.keyboard('{Enter}{Control>}v{/Control}');
    expect(to()).toBe(`first ${thirty.join(' ')}`);

    await tag('p1').hover();
    await clickEditControl(tag('p1'));
    await expect.element(input('To')).toHaveValue('p1@x.example');
    await userEvent.keyboard('{Home}');
    await type('fixed-');
    await userEvent.keyboard('{Enter}');
    expect(to()).toBe(`first p0 fixed-p1 ${thirty.slice(2).join(' ')}`);

    // Measured after the edit, because the wider `fixed-p1` moves the tags behind it.
    const [start, end] = [boxOf(tag('p2')), boxOf(tag('p4'))];
    // Starts 3 pixels to the left of `p2`, since a press on a tag, which is draggable, would begin
    // a drag and not a marking. It ends 9 pixels inside `p4`.
    await sweep({ x: start.left - 3, y: start.top + 12 }, { x: end.left + 9, y: end.top + 12 });
    await expect.element(tag('p4')).toHaveAttribute('aria-selected', 'true');
    // `p3` is one of three marked tags, so dragging it takes `p2` and `p4` along.
    await userEvent.dragAndDrop(tag('p3'), screen.getByRole('grid', { name: 'Cc' }));
    expect(to()).toBe(`first p0 fixed-p1 ${thirty.slice(5).join(' ')}`);
    expect(cc()).toBe('p2 p3 p4');

    // No click comes before these keys: the dropped tags must still be marked, with the focus in
    // their new field.
    await userEvent.keyboard('{Control>}c{/Control}{Backspace}');
    expect([to(), cc()]).toEqual([`first p0 fixed-p1 ${thirty.slice(5).join(' ')}`, '']);
    await body().click();
    await userEvent.keyboard('{Control>}v{/Control}');
    await expect.element(body()).toHaveValue('p2<p2@x.example>,p3<p3@x.example>,p4<p4@x.example>');
  });

  it('is done with the focus alone', async () => {
    const { input, tag, to, cc, copied } = await renderFields();
    await copyText(thirty.map((local) => `${local}@x.example`).join('\n'));
    // Both fields are still empty, so the way back from the text area passes the input of Cc and
    // then reaches that of To.
    await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
    await expect.element(input('To')).toHaveFocus();
    await userEvent.keyboard('{Control>}v{/Control}last@x.example{Enter}');
    // From the empty input the first arrow goes to `last` and the second to `p29`, which Enter
    // opens for editing.
    await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{Enter}');
    await expect.element(input('To')).toHaveValue('p29@x.example');
    await userEvent.keyboard('{Home}fixed-{Enter}');
    expect(to()).toBe(`${thirty.slice(0, 29).join(' ')} fixed-p29 last`);

    // Home goes to `p0`, and the two steps with Shift extend the marking to `p2`, so three tags
    // are cut.
    await userEvent.keyboard('{Home}{Shift>}{ArrowRight}{ArrowRight}{/Shift}');
    await expect.element(tag('p2')).toHaveFocus();
    await userEvent.keyboard('{Control>}x{/Control}');
    expect(copied).toHaveBeenCalledWith('p0<p0@x.example>,p1<p1@x.example>,p2<p2@x.example>');
    await expect.element(input('To')).toHaveFocus();
    // Going through the text area also moves the focus there, from where a single Shift and Tab
    // leads to Cc.
    await copyText(copied.mock.lastCall?.[0]);
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Control>}v{/Control}');
    expect(cc()).toBe('p0 p1 p2');
    // Select all stays within Cc: To keeps `p3` to `p28` and the two entries behind them.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    expect([to(), cc()]).toEqual([`${thirty.slice(3, 29).join(' ')} fixed-p29 last`, '']);
  });

  it('goes on after Tab to a field that has recipients', async () => {
    const { input, tag, to, cc } = await renderFields({ cc: { initial: 'b c' } });
    await input('To').click();
    // Tab enters the typed text as well as moving on. In Cc it stops at the first tag, not at the
    // input.
    await userEvent.keyboard('a@x.example{Tab}');
    await expect.element(tag('b', 'Cc')).toHaveFocus();
    // Typing with a tag focused goes into the input, and the new recipient is added at the end,
    // not beside `b`.
    await userEvent.keyboard('d@x.example{Tab}');
    expect([to(), cc()]).toEqual(['a', 'b c d']);
  });

  it('leaves keys to an input method that is composing', async () => {
    const { input, tag, lists, to } = await renderFields({ to: { initial: 'a b' } });
    await input('To').click();
    await compose('李安');
    // While the composition is open, these keys must neither enter the text, nor cancel it, nor
    // delete `b`.
    await userEvent.keyboard('{Enter}{Escape}{Backspace}');
    expect(to()).toBe('a b');
    // The full-width comma separates recipients like the plain one, so a single commit gives two
    // of them.
    await cdp().send('Input.insertText', { text: '李安 <li@x.example>，王 <wang@x.example>' });
    await userEvent.keyboard('{Enter}');
    expect(to()).toBe('a b li wang');

    // Clicks a tag first, so that a Backspace wrongly taken from the composition and applied to
    // marked tags would show as a missing `a`.
    await tag('a').click();
    await input('To').click();
    await compose('安');
    await userEvent.keyboard('{Backspace}');
    expect(to()).toBe('a b li wang');
    await cdp().send('Input.insertText', { text: '' });

    await tag('李安').click();
    // F2 opens the tag for editing, and select all now covers the text in the input, so the commit
    // replaces it whole.
    await userEvent.keyboard('{F2}{End}{Control>}a{/Control}');
    await cdp().send('Input.insertText', { text: '李明 <li@x.example>' });
    await userEvent.keyboard('{Enter}');
    // The address stays the same and the name changes, still at index 2 behind `a` and `b`.
    expect(lists.To?.[2]).toEqual({ addr: 'li@x.example', name: '李明' });
  });
});

async function clickEditControl(tag: Locator) {
  // The control exists while its tag is hovered, so callers hover first. The search is repeated
  // for the click, as rendering may have replaced the element.
  const find = () => tag.element().querySelector('[data-edit]');
  await expect.poll(find).not.toBeNull();
  await userEvent.click(find() as Element);
}

describe('typed text', () => {
  it('is corrected without a loss of recipients', async () => {
    const { input, tag, to } = await renderFields({ to: { initial: 'a b' } });
    await tag('a').click();
    await input('To').click();
    await userEvent.keyboard('bo{Backspace}');
    await expect.element(input('To')).toHaveValue('b');
    // The first Backspace empties the input. The second finds no text and marks `b` without
    // deleting it; it takes a third one to delete.
    await userEvent.keyboard('{Backspace}{Backspace}');
    expect(to()).toBe('a b');
    await expect.element(tag('b')).toHaveAttribute('aria-selected', 'true');
    await userEvent.keyboard('{Backspace}{Tab}');
    expect(to()).toBe('a');
  });

  it('finds its place whatever is clicked next', async () => {
    const { input, tag, to } = await renderFields({ to: { initial: 'a b c' } });
    await input('To').click();
    await userEvent.keyboard('d@x.example');
    // Clicking a tag enters the open text at its place, here the end, and still gives the clicked
    // tag the focus.
    await tag('a').click();
    expect(to()).toBe('a b c d');
    await expect.element(tag('a')).toHaveFocus();

    await tag('a').hover();
    await clickEditControl(tag('a'));
    // Makes the entry much wider, so finishing it moves the tags behind it just as one of them is
    // clicked. The click must still reach its tag.
    await userEvent.keyboard('{Home}a.much.longer.');
    await tag('c').hover();
    await clickEditControl(tag('c'));
    await expect.element(input('To')).toHaveValue('c@x.example');
    expect(to()).toBe('a.much.longer.a b c d');

    await userEvent.keyboard('{Home}another.long.');
    await tag('d').click();
    await expect.element(tag('d')).toHaveAttribute('aria-selected', 'true');
    expect(to()).toBe('a.much.longer.a b another.long.c d');
    // A click at the left edge opens the place before the first tag. After Enter the input stays
    // behind the new entry, so `second` follows `first`.
    await userEvent.click(page.getByRole('grid', { name: 'To' }), { position: { x: 2, y: 16 } });
    await userEvent.keyboard('first@x.example{Enter}second@x.example');
    // A click far to the right finishes `second` and moves the input behind the last tag.
    await userEvent.click(page.getByRole('grid', { name: 'To' }), { position: { x: 650, y: 16 } });
    await userEvent.keyboard('last@x.example');
    await input('Cc').click();
    expect(to()).toBe('first second a.much.longer.a b another.long.c d last');
  });

  it('corrects a tag of a field that is full', async () => {
    // A limit of 0 makes the field full: `b` is refused, while the correction of `a` to `ba` is
    // taken.
    const { input, tag, to } = await renderFields({ to: { initial: 'a', maxLength: 0 } });
    await input('To').click();
    await userEvent.keyboard('b@x.example{Enter}');
    await tag('a').hover();
    await clickEditControl(tag('a'));
    await userEvent.keyboard('{Home}b{Enter}');
    expect(to()).toBe('ba');
  });

  // Coming back to To keeps the text open and enters nothing. Going on to Cc counts as leaving, so
  // `a` is entered then.
  it.each([
    { next: 'To', text: 'a@x.example', recipients: '' },
    { next: 'Cc', text: '', recipients: 'a' },
  ])('waits while a menu has the focus, which then goes to $next', async (step) => {
    const { input, to } = await renderFields();
    // The button sits outside the field, directly in the body, so focusing it does take the focus
    // from the input.
    const menu = document.body.appendChild(document.createElement('button'));
    onTestFinished(() => menu.remove());
    await input('To').click();
    await userEvent.keyboard('a@x.example');
    menu.focus();
    await expect.element(input('To')).toHaveValue('a@x.example');
    await input(step.next).click();
    await expect.element(input('To')).toHaveValue(step.text);
    expect(to()).toBe(step.recipients);
  });

  it('waits while an operation of the owner runs', async () => {
    const handle = createRef<MailboxesComboboxHandle>();
    const { input, to } = await renderFields({ to: { ref: handle } });
    await input('To').click();
    await userEvent.keyboard('a@x.example');
    // Resolved by hand further down, so the focus surely leaves while the operation is still
    // running.
    const operation = Promise.withResolvers<string>();
    const response = handle.current?.suppressBlurWhile(() => operation.promise);
    await input('Cc').click();
    await expect.element(input('To')).toHaveValue('a@x.example');
    expect(to()).toBe('');
    // Once the operation ends, its result is handed on and the postponed leaving takes effect,
    // which may need another render; hence the poll.
    operation.resolve('done');
    expect(await response).toBe('done');
    await expect.poll(to).toBe('a');
  });
});

describe('tags', () => {
  it('show names as they were typed, and copy all of a collapsed field in their order', async () => {
    const { input, field, lists } = await renderFields({
      to: {
        initial: 'a b',
        collapseConfig: {
          maxCollapsedMailboxesCount: 2,
          collapsedSummaryText: {
            renderRemainingText: (count) => `${count} hidden`,
            expandAllText: 'All',
          },
        },
      },
    });
    await input('To').click();
    await userEvent.keyboard('"R&D, <new>" <rd@x.example>{Enter}');
    expect(lists.To?.[2]?.name).toBe('R&D, <new>');
    const text = () => field('To').element().textContent;
    // Three mailboxes exceed the limit of 2. The new one is kept visible, which leaves one place
    // for the first, `a`, so `b` is hidden.
    expect(text()).toBe('aR&D, <new>1 hiddenAll');
    // Select all has to open the collapsed field, or `b` would be missing from the copy. The name
    // with a comma is quoted in the text, so that it stays one recipient.
    await userEvent.keyboard('{Control>}ac{/Control}');
    expect(text()).toBe('abR&D, <new>');
    await body().click();
    await userEvent.keyboard('{Control>}v{/Control}');
    await expect
      .element(body())
      .toHaveValue('a<a@x.example>,b<b@x.example>,"R&D, <new>"<rd@x.example>');
  });

  it('show the last ones of many that are entered at once into an empty collapsed field', async () => {
    const collapseConfig = {
      maxCollapsedMailboxesCount: 3,
      collapsedSummaryText: { renderRemainingText: () => '+', expandAllText: 'All' },
    };
    const { input, field } = await renderFields({ to: { initial: '', collapseConfig } });
    await input('To').fill([...'abcde'].map((name) => `${name} <${name}@x.example>`).join(';'));
    await userEvent.keyboard('{Enter}');
    // All five count as just added, and the last three of them fill the limit of 3, so no place is
    // left for `a` and `b`.
    expect(field('To').element().textContent).toBe('cde+All');
  });

  it('move by drags, but never into text', async () => {
    const { tag, to } = await renderFields({ to: { initial: 'a b c' } });
    // Dropping on a tag puts the dragged one behind it.
    await userEvent.dragAndDrop(tag('a'), tag('c'));
    expect(to()).toBe('b c a');
    await userEvent.dragAndDrop(tag('b'), body());
    expect(to()).toBe('b c a');
    await expect.element(body()).toHaveValue('');
  });

  it('leave keys and clicks to popups that they open', async () => {
    const onClick = vi.fn();
    const { tag, to, screen } = await renderFields({
      to: {
        initial: 'a b',
        onClick,
        // React passes events from a portal to the field as its ancestor, although the input lies
        // elsewhere in the DOM. The field has to tell them apart.
        renderWrapper: ({ name }, children) => (
          <>
            {children}
            {name === 'a' && createPortal(<input aria-label="Card" />, document.body)}
          </>
        ),
      },
    });
    await tag('b').click();
    expect(onClick.mock.calls).toEqual([[mailbox('b')]]);
    const card = screen.getByRole('textbox', { name: 'Card' });
    await card.click();
    // The second Backspace meets an empty input. If the field saw it, the marked `b` would be
    // deleted.
    await userEvent.keyboard('x{Backspace}{Backspace}');
    expect(to()).toBe('a b');
    await expect.element(card).toHaveFocus();
    expect(onClick).toHaveBeenCalledOnce();
  });

  it('of a disabled field can be marked, but not changed', async () => {
    const onEdit = vi.fn();
    const { tag, to, cc } = await renderFields({
      to: { initial: 'a b', disabled: true, onEdit },
      cc: { initial: 'c' },
    });
    await tag('a').click();
    await userEvent.keyboard('{Backspace}{Delete}{Enter}{Control>}x{/Control}');
    await userEvent.dragAndDrop(tag('c', 'Cc'), tag('b'));
    expect([to(), cc()]).toEqual(['a b', 'c']);
    expect(onEdit).not.toHaveBeenCalled();
  });
});

it('reports what is being typed in its place, until it is entered', async () => {
  const onTyping = vi.fn();
  const { input, tag, to } = await renderFields({ to: { initial: 'ada bob cyd', onTyping } });
  // Gives undefined when the last report carried no list, which means that nothing is being typed.
  const reported = () => onTyping.mock.lastCall?.[0] && locals(onTyping.mock.lastCall[0]);
  await input('To').click();
  await userEvent.keyboard('de');
  expect(reported()).toBe('ada bob cyd de');
  await userEvent.keyboard('{Backspace}{Backspace}');
  expect(reported()).toBeUndefined();

  await tag('bob').click();
  await userEvent.keyboard('{F2}');
  // Opening a tag is not typing yet: without a change there is nothing to report.
  expect(reported()).toBeUndefined();
  await userEvent.keyboard('{Control>}a{/Control}eve');
  // The report shows `eve` where `bob` stands, while the real list keeps `bob` until Enter.
  expect(reported()).toBe('ada eve cyd');
  expect(to()).toBe('ada bob cyd');
  await userEvent.keyboard('{Enter}');
  expect(reported()).toBeUndefined();
  expect(to()).toBe('ada eve cyd');
});

it('reports a typed text once to an owner that renders on it with an equal list', async () => {
  const onTyping = vi.fn();
  // Each report renders the owner again with a new but equal array. Comparing the lists by
  // identity would take that for a change and report again.
  function Owner() {
    const [, render] = useState<object>();
    return (
      <MailboxesCombobox
        aria-label="To"
        value={[mailbox('ada')]}
        onChange={vi.fn()}
        onCopyToClipboard={vi.fn()}
        onTyping={(typed = []) => {
          onTyping(locals(typed));
          render({});
        }}
      />
    );
  }
  await render(
    <KitThemeProvider tokens={tokens}>
      <Owner />
    </KitThemeProvider>,
  );
  await page.getByRole('combobox', { name: 'To' }).click();
  await userEvent.keyboard('de');
  // Two letters, two calls: a repeated report would add a third.
  expect(onTyping.mock.calls).toEqual([['ada d'], ['ada de']]);
});
