/*
 * Tests the prompt input in a real browser, from the template string to the editor's value and
 * back to plain text. Apart from the table of templates, the tests render a host that owns the
 * value as an application would, and act on it by keys, clicks, pasting or browser commands.
 * Results are polled, since an edit reaches the host's state only with a later render.
 */
import type { Value } from 'quintel-ostrand/model';
import { createRef, useState } from 'react';
import { expect, it, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InputLabel } from './InputLabel.ts';
import { Placeholder } from './Placeholder.tsx';
import { TemplateInput, type TemplateInputHandle } from './TemplateInput.tsx';
import { templateInputSerializer } from './templateInputSerializer.ts';

const { command2Value, text2Value, value2Text } = templateInputSerializer;

/** Labels in square brackets. */
const readPieces = ({ document }: Value) =>
  document.nodes
    .flatMap((block) => ('nodes' in block ? [...block.nodes] : []))
    .map((node) => (InputLabel.isInputLabel(node) ? `[${node.text}]` : node.text));

test.each([
  ['no label: {A} [B] ', ['no label: {A} [B] '], 'no label: {A} [B] '],
  ['Dear [{A, B, C,}]', ['Dear', '[A]'], 'Dear A'],
  ['[name{Ada, Ben}]', ['[]'], ''],
  ['Write a [{formal, short}] reply', ['Write a', '[formal]', ' reply'], 'Write a formal reply'],
  ['Thank [whom{}] for [{it}]', ['Thank', '[]', 'for', '[it]'], 'Thank for it'],
  ['[{A}]  [{B}]!', ['[A]', '', '[B]', '!'], 'A B!'],
  ['Note [1]: [{x，y}]s', ['Note [1]:', '[x]', 's'], 'Note [1]:x s'],
  ['写一封[{正式的}]邮件', ['写一封', '[正式的]', '邮件'], '写一封正式的邮件'],
])('reads the template %j', (template, pieces, prompt) => {
  // In the rows, text in front of a label loses its outer spaces, while text behind the last label
  // keeps them. The prompt gets them back: "Write a", "formal" and " reply" give "Write a formal
  // reply". Braces without square brackets around them stay plain text.
  const value = command2Value(template);
  expect(readPieces(value)).toEqual(pieces);
  expect(value2Text(value)).toBe(prompt);
});

async function renderInput(
  initial: Value,
  placeholder?: React.ReactNode,
  style?: React.CSSProperties,
) {
  const ref = createRef<TemplateInputHandle>();
  const onEnter = vi.fn();
  let current = initial;
  function Host() {
    const [value, setValue] = useState(initial);
    // Copies the state out of React at each render, so that the poll below sees the latest value.
    current = value;
    return (
      <div style={{ width: 500, padding: 20 }}>
        <TemplateInput
          ref={ref}
          aria-label="Prompt"
          value={value}
          onChange={setValue}
          onEnter={onEnter}
          placeholder={placeholder}
          {...(style && { style })}
        />
      </div>
    );
  }
  const screen = await render(<Host />);
  // The input takes the focus on mounting and puts the caret behind the prompt. The key presses in
  // the tests count from there.
  await expect.element(page.getByRole('textbox', { name: 'Prompt' })).toHaveFocus();
  return { ...screen, onEnter, pieces: () => expect.poll(() => readPieces(current)) };
}

const options = () => page.getByRole('option').all();

it('is ready to type into the last label, or to choose from its items', async () => {
  const { pieces, onEnter } = await renderInput(command2Value('Write a [tone{formal, short}]'));
  await expect.poll(options).toHaveLength(2);
  // Enter picks the highlighted item here and must not submit, which is checked below.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await pieces().toEqual(['Write a', '[short]']);
  await expect.poll(options).toHaveLength(0);
  expect(onEnter).not.toHaveBeenCalled();
  // The list is closed now, so the text goes on inside the label and Enter submits.
  await userEvent.keyboard(' one{Enter}');
  await pieces().toEqual(['Write a', '[short one]']);
  expect(onEnter).toHaveBeenCalledOnce();
});

it('leads into an empty label by arrow key and by click', async () => {
  const { pieces } = await renderInput(command2Value('Ask [who{}] for [what{}] now'));
  // Four steps pass " now", and the fifth crosses the border into the empty label.
  await userEvent.keyboard(`${'{ArrowLeft}'.repeat(5)}it`);
  await pieces().toEqual(['Ask', '[]', 'for', '[it]', ' now']);
  // Takes the caret out of the labels, so that the next click has to lead into the empty one by
  // itself.
  await page.getByTestId('template-input').getByText('Ask').click();
  const label = document.querySelector('[data-placeholder="who"]');
  if (!label) throw new Error('The empty label is missing');
  await userEvent.click(label);
  await userEvent.keyboard('Ada');
  await pieces().toEqual(['Ask', '[Ada]', 'for', '[it]', ' now']);
});

it('shortens a label by Backspace behind it, and removes it with its last character', async () => {
  const { pieces } = await renderInput(command2Value('Say [{abc}].'));
  // The first press deletes the full stop, the second the "c" of the label before the caret.
  await userEvent.keyboard('{Backspace}{Backspace}');
  await pieces().toEqual(['Say', '[ab]', '']);
  // The caret is inside the label since it was shortened, so deleting the rest there leaves an
  // empty label in place.
  await userEvent.keyboard('{Backspace}{Backspace}');
  await pieces().toEqual(['Say', '[]', '']);
  // Now the label goes, and the "x" lands in the text behind it.
  await userEvent.keyboard('{Backspace}x');
  await pieces().toEqual(['Say', 'x']);
});

it('removes an empty label by either delete key, not the text beside it', async () => {
  const { pieces } = await renderInput(command2Value('Ask [who{}] for [what{}] now'));
  await userEvent.keyboard(`${'{ArrowLeft}'.repeat(5)}{Delete}`);
  await pieces().toEqual(['Ask', '[]', 'for', ' now']);
  // The caret stands in front of " now". Three steps pass "for", and the fourth enters the other
  // empty label.
  await userEvent.keyboard(`${'{ArrowLeft}'.repeat(4)}{Backspace}`);
  await pieces().toEqual(['Ask', 'for', ' now']);
});

it('selects the text of a label first, and pastes into it as plain text', async () => {
  const { pieces } = await renderInput(command2Value('Say [{abc}]'));
  // Select all stops at the label's borders, so the "x" replaces "abc" and leaves "Say" alone.
  await userEvent.keyboard('{Control>}a{/Control}x');
  await pieces().toEqual(['Say', '[x]', '']);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'one\ntwo');
  // The clipboard offers HTML as well, but the label must take the plain text, with the line break
  // as a character of it.
  clipboardData.setData('text/html', '<b>one</b><p>two</p>');
  document.activeElement?.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await pieces().toEqual(['Say', '[xone\ntwo]', '']);
});

it('does not submit what an input method has not finished', async () => {
  const { pieces, onEnter } = await renderInput(text2Value(''));
  const devTools = cdp() as { send(method: string, params: object): Promise<unknown> };
  // Starts a composition through the browser's debugging protocol, as an input method would.
  await devTools.send('Input.imeSetComposition', {
    text: 'に',
    selectionStart: 1,
    selectionEnd: 1,
  });
  // Key code 229 marks a key that an input method is handling, so this Enter must not submit.
  await devTools.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Enter',
    windowsVirtualKeyCode: 229,
  });
  // Ends the composition: the final character takes the place of the provisional one.
  await devTools.send('Input.insertText', { text: '日' });
  await pieces().toEqual(['日']);
  expect(onEnter).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onEnter).toHaveBeenCalledOnce();
});

it('offers examples only while nothing is written', async () => {
  const onClick = vi.fn();
  const content = [
    { type: 'text', value: 'Try ' },
    { type: 'template', value: 'an invitation' },
  ];
  await renderInput(text2Value(''), <Placeholder content={content} onClick={onClick} />);
  const example = page.getByRole('button', { name: 'an invitation' });
  await example.click();
  expect(onClick).toHaveBeenCalledWith(content[1]);
  // The click is forced, so the tool doesn't insist that the placeholder's text itself receives
  // it. The "x" then shows that typing still works.
  await page.getByTestId('template-input').getByText('Try').click({ force: true });
  await userEvent.keyboard('x');
  await expect.element(example).not.toBeInTheDocument();
});

it('has only the part of a long prompt in the page that can be seen', async () => {
  const { container, pieces } = await renderInput(text2Value(''), undefined, {
    maxHeight: 110,
    overflowY: 'auto',
  });
  const clipboardData = new DataTransfer();
  const lines = Array.from({ length: 300 }, (_, index) => `line ${index}`);
  clipboardData.setData('text/plain', lines.join('\n'));
  document.activeElement?.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  // The value must hold all 300 lines, however few of them are in the page.
  await pieces().toEqual(lines);
  const shown = () =>
    [...container.querySelectorAll('[data-ostrand-leaf-block]')].map(
      ({ textContent }) => textContent,
    );
  // The caret is behind the pasted text, so the last line must have come into view.
  await expect.poll(shown).toContain('line 299');
  // The bound is loose: 110 pixels show only a few lines, but some more may be rendered around
  // them.
  expect(shown().length).toBeLessThan(100);
});
