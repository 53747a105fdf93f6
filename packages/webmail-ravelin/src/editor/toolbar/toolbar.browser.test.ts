/*
 * Drives the editor and its default toolbar in a real browser, and checks the HTML, the focus and
 * the open menus that result. Most tests start with `openEditor`, where `^` and `|` in the HTML
 * mark the start and the end of the selection, or `|` alone the caret. Clicks and keys then go
 * through `userEvent`. What happens with a delay, such as the closing of a menu, is awaited with
 * `expect.poll`; what must hold at once is read directly.
 */
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { find } from '../../dom/domUtils.ts';
import type { RavelinEditorConfig } from '../core/RavelinEditor.ts';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { defaultToolbar } from './defaultToolbar.ts';
import type { FontFamilyItem } from './menus/fontFamilies.ts';
import { getFontFamilyItem } from './menus/fontFamilies.ts';
import type { ToolbarButton } from './ToolbarButtonMix.ts';
import { ToolbarManager } from './ToolbarManager.ts';

import '../../styles/index.css';

// Folding depends on the width, so the tests start from the same one.
beforeEach(() => page.viewport(1280, 720));

/**
 * `config` is spread last, so a test can replace the toolbar settings, too.
 */
function openEditor(html: string, config: Partial<RavelinEditorConfig> = {}) {
  const opened = createTestEditor(html, {
    cfg_toolbar: defaultToolbar,
    cfg_toolbar_manager_type: ToolbarManager,
    ...config,
  });
  // Folds the toolbar for its present width before the test looks at the buttons.
  opened.editor.collectButtons();
  return opened;
}

const get = (selector: string): HTMLElement => {
  const element = find(document, selector);
  if (!element) throw new Error(`There is no ${selector}`);
  return element;
};
const click = (selector: string) => userEvent.click(get(selector));

describe('the toolbar', () => {
  test('changes the text, and gives the focus back to it', async () => {
    const { editor } = openEditor('<div>a ^word|</div>');
    await click('[_id=forecolor] [_clk=open]');
    await click('.e_fontcolor_item[_id="#1F6FEB"]');
    await expect.poll(() => document.querySelector('.e_fontcolor_m_wrap')).toBeNull();
    expect(editor.getContent()).toBe('<div>a <span style="color:#1F6FEB">word</span></div>');
    // The coloured word is still selected, so typing replaces it and must keep its colour. The
    // pattern allows for the ways in which a browser may write the style, with or without the
    // blank and the semicolon.
    await userEvent.keyboard('blue');
    expect(editor.getContent()).toMatch(/<span style="color: ?#1F6FEB;?">blue<\/span>/i);
  });

  test('works by keyboard', async () => {
    const { editor } = openEditor('<div>a ^word|</div>');
    await userEvent.keyboard('{Alt>}{F10}{/Alt}');
    // Walks to the button instead of counting steps, so the order of the toolbar may change.
    // Without such a button, the loop would run into the test's timeout.
    while (document.activeElement?.getAttribute('_id') !== 'paragraph') {
      await userEvent.keyboard('{ArrowRight}');
    }
    // The menu opens with the present format, and the arrows start from there.
    await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{Enter}');
    await expect.poll(() => editor.getContent()).toContain('<h2');
    // Escape leads from the toolbar back to the text, where the word is still selected: `new`
    // replaces it.
    await userEvent.keyboard('{Alt>}{F10}{/Alt}{Escape}new');
    expect(editor.getBody().textContent).toBe('a new');
  });

  test('folds its groups when it gets narrow', async () => {
    const { editor } = openEditor('<div>^word|</div>');
    // `offsetParent` is null for an element that is hidden by itself or by an ancestor.
    const isShown = (name: string) => get(`[_id=${name}]`).offsetParent !== null;
    expect(['bold', 'bullist', 'fontgroup', 'paragraphgroup'].map(isShown)).toEqual([
      ...[true, true, false, false],
    ]);
    editor.el.style.width = '560px';
    editor.collectButtons();
    expect(['bold', 'bullist', 'fontgroup', 'paragraphgroup'].map(isShown)).toEqual([
      ...[false, false, true, true],
    ]);
    // The folded button stays in the document, hidden. The prefix in the next selector picks the
    // one inside the group's menu.
    await click('[_id=fontgroup]');
    await click('.e_collapse_m_wrap [_id=bold]');
    expect(editor.getContent()).toContain('<b>word</b>');
    await expect.poll(() => document.querySelector('.e_collapse_m_wrap')).toBeNull();
  });

  // The second value lists the clicks inside the open group before the user types. The link button
  // comes twice in one row: the first click opens the form, the second closes it.
  test.each([
    ['opening its group', []],
    ['closing the link form with its button', ['[_id=link]', '[_id=link]']],
    ['cancelling the link form', ['[_id=link]', '[_clk=cancel]']],
  ])('leaves the next words to the text after %s', async (_, clicks) => {
    const { editor } = openEditor('<div>one|</div>');
    editor.el.style.width = '560px';
    editor.collectButtons();
    await click('[_id=insertgroup]');
    for (const selector of clicks) await click(`.e_m_wrap ${selector}`);
    await userEvent.keyboard(' two');
    expect(editor.getBody().textContent).toBe('one two');
    await expect.poll(() => document.querySelector('.e_collapse_m_wrap')).toBeNull();
  });

  test.each(['[_id=paragraph]', '[_id=forecolor] [_clk=open]'])(
    'leaves the next words to the text while the menu of %s is open',
    async (button) => {
      const { editor } = openEditor('<div>one|</div>');
      await click(button);
      // The focus has to be in the menu first. Otherwise the keys would go straight to the text
      // and prove nothing.
      await expect.poll(() => document.activeElement?.closest('.e_m_wrap')).toBeTruthy();
      await userEvent.keyboard(' two three');
      expect(editor.getBody().textContent).toBe('one two three');
      await expect.poll(() => document.querySelector('.e_m_wrap')).toBeNull();
    },
  );

  test('inserts pictures from a folded button, too', async () => {
    const { editor } = openEditor('<div>|</div>');
    editor.el.style.width = '560px';
    editor.collectButtons();
    // The field starts with the scheme alone.
    for (const [url, count] of [
      ['data:image/gif,1', 1],
      ['http://', 1],
      ['data:image/gif,2', 2],
    ] as const) {
      // The same editor serves the three rounds, so `count` is a running total: one picture, still
      // one after the bare scheme, then two.
      await click('[_id=insertgroup]');
      await click('.e_collapse_m_wrap [_id=imageupload]');
      await userEvent.click(page.getByText('From the web'));
      await userEvent.fill(get('.e_network_img_href input'), url);
      await userEvent.keyboard('{Enter}');
      await expect.poll(() => editor.getBody().querySelectorAll('img').length).toBe(count);
      await expect.poll(() => document.querySelector('.e_collapse_m_wrap')).toBeNull();
    }
  });

  test('a disabled button does nothing, and loses its active state', () => {
    const { editor } = openEditor('<div>|text</div>');
    const button = editor.getToolbar()?.getItem('justify') as ToolbarButton;
    // The result tells whether the state has changed. `1` means the same state as `true`, so the
    // second call returns false.
    expect(button.setActive(true)).toBe(true);
    expect(button.setActive(1)).toBe(false);
    expect(button.setDisabled(true)).toBe(true);
    const before = editor.getContent();
    // Presses the button itself and the part that opens its menu, as either could react.
    for (const node of [button.el, ...find(button.el, '[_clk=open]', true)]) node.click();
    expect(document.querySelector('.e_justify_m_wrap')).toBeNull();
    expect(editor.getContent()).toBe(before);
    button.setDisabled(false);
    // The button was active before it was disabled. Enabling it must not bring that state back.
    expect(button.el.className).not.toContain('e_editor_toolbar_b_on');
  });

  test('can be used only while the text can be edited', () => {
    const { editor } = openEditor('<div>^word|</div>');
    editor.setContentEditable(false);
    expect(get('.e_editor_toolbar').inert).toBe(true);
    editor.setContentEditable(true);
    expect(get('.e_editor_toolbar').inert).toBe(false);
  });
});

describe('the link form', () => {
  const fill = async (url: string) => {
    await click('[_id=link]');
    await userEvent.fill(get('.e_linkform_field_href input'), url);
    await userEvent.keyboard('{Enter}');
  };

  test.each([
    ['example.com/a', 'href="http://example.com/a"'],
    ['ann@example.com', 'href="mailto:ann@example.com"'],
    ['https://example.com', 'href="https://example.com"'],
  ])('%s', async (url, expected) => {
    const { editor } = openEditor('<div>a ^word|</div>');
    await fill(url);
    await expect.poll(() => editor.getContent()).toContain(`${expected} target="_blank">word</a>`);
  });

  test('refuses an address that runs a script', async () => {
    const { editor } = openEditor('<div>a ^word|</div>');
    await fill('javascript:alert(1)');
    await expect.element(page.getByRole('alert')).toBeVisible();
    // Read after the alert has appeared, when the form has dealt with the address: the word is
    // still there, without a link.
    expect(editor.getContent()).toBe('<div>a word</div>');
  });

  test('asks for the text only within one paragraph', async () => {
    // The selection runs over two blocks, so the form offers the address alone.
    openEditor('<div>^one</div><div>two|</div>');
    await click('[_id=link]');
    expect(document.querySelector('.e_linkform_field_href')).not.toBeNull();
    expect(document.querySelector('.e_linkform_field_text')).toBeNull();
  });
});

// Each row brings its own way to confirm, which the test calls once the new address is in the
// field.
test.each([
  ['the button', () => click('.e_qlink_wrap [_clk=ok]')],
  ['Enter', () => userEvent.keyboard('{Enter}')],
])('a clicked link shows where it leads, and can be changed there with %s', async (_, confirm) => {
  const { editor } = openEditor('<div><a href="http://a.b" target="_top">link</a></div>');
  editor.getBody().querySelector('a')?.click();
  // The link shown opens a new window, although the one in the text says `_top`.
  expect(get('.e_qlink_link').getAttribute('target')).toBe('_blank');
  await click('.e_qlink_wrap [_clk=edit]');
  await userEvent.fill(get('.e_qlink_edit_link input'), 'http://c.d');
  await confirm();
  await expect.poll(() => editor.getContent()).toContain('href="http://c.d"');
  expect(editor.getBody().textContent).toBe('link');
});

test('the address of a link goes away with a press elsewhere in the page', async () => {
  const { editor } = openEditor('<div><a href="http://a.b">link</a></div>');
  editor.getBody().querySelector('a')?.click();
  await expect.poll(() => find(document, '.e_qlink_link')?.checkVisibility()).toBe(true);
  await expect
    .poll(() => {
      // The press is repeated with each poll, so the test doesn't depend on the moment when the
      // editor starts to listen for it.
      document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      return find(document, '.e_qlink_link');
    })
    .toBeNull();
});

test('the HTML source can be changed', async () => {
  const { editor } = openEditor('<div>old</div>');
  await click('[_id=more]');
  await click('.e_list_item[_id=source]');
  const source = get('.e_editor_source');
  // As the menu does, when it closes.
  editor.getBody().focus();
  // While the source is open, focusing the body leads to the source field, so the user doesn't
  // type into the text behind it.
  expect(document.activeElement).toBe(source);
  // The handler on the picture must be gone from the content that is read next.
  await userEvent.fill(source, '<p>new</p><img src="x" onerror="alert(1)">');
  // Saving a draft in between takes the new text, too.
  expect(editor.getContent()).toMatch(/^<p>new<\/p><div[^>]*><img src="x"><\/div>$/);
  await click('.e_editor_source_close');
  expect(document.querySelector('.e_editor_source')).toBeNull();
  expect(editor.getBody().textContent).toBe('new');
});

// The caret stands after `Two`. If the change comes behind it, `!` still lands there:
// `OneTwo!Three`. If the text before it has changed, the old place can't be trusted, and `!` goes
// to the very start.
test.each([
  ['behind the caret', '<p>Two</p>', '<p>Two</p><p>Three</p>', 'OneTwo!Three'],
  ['before the caret', '<p>One</p>', '<p>Eleven</p><p>Twelve</p>', '!ElevenTwelveTwo'],
])(
  'the user types in no other word after a change of the source %s',
  async (_, old, html, text) => {
    const { editor } = openEditor('<p>One</p><p>Two</p>');
    const two = editor.getBody().querySelector('p + p')?.firstChild as Text;
    editor.selection.createRange().setStart(two, 3).setCursor();
    await click('[_id=more]');
    await click('.e_list_item[_id=source]');
    const source = get('.e_editor_source') as HTMLTextAreaElement;
    await userEvent.fill(source, source.value.replace(old, html));
    await click('.e_editor_source_close');
    await userEvent.keyboard('!');
    // Zero-width spaces may stand in the text as fillers at the caret; they don't count here.
    expect(editor.getBody().textContent.replaceAll('\u200b', '')).toBe(text);
  },
);

test('a hint is shown while there is no text', async () => {
  const { editor } = openEditor('', { cfg_placeholder: 'Write here' });
  const hint = get('.e_editor_place_holder');
  expect(hint.offsetParent).not.toBeNull();
  await userEvent.keyboard('a');
  await expect.poll(() => hint.offsetParent).toBeNull();
  // A picture isn't text, but it hides the hint as well.
  editor.setContent('<img src="data:,">');
  expect(hint.offsetParent).toBeNull();
  editor.setContent('');
  expect(hint.offsetParent).not.toBeNull();
});

test('a selection that the mouse has drawn out of a cell stays in it', () => {
  const cells = '<td>one</td><td>two</td>';
  const { editor } = openEditor(`<table><tbody><tr>${cells}</tr></tbody></table><div>after</div>`);
  const body = editor.getBody();
  const text = body.querySelector('td')?.firstChild as Text;
  // The new range is collapsed at the start of the body. Setting the end first keeps the start
  // from passing it. The range then runs from behind the `o` of `one` to behind the table.
  editor.selection.createRange().setEnd(body, 1).setStart(text, 1).select(true);
  body.dispatchEvent(new MouseEvent('mouseup'));
  // The rest of the first cell is left: neither `two` nor anything behind it.
  expect(editor.selection.getText()).toBe('ne');
});

test('a copy of the toolbar stays in view while the text scrolls', async () => {
  const spacer = document.createElement('div');
  spacer.style.height = '3000px';
  // Removes the spacer even if the test fails, so that later tests get a page of normal height.
  onTestFinished(() => spacer.remove());
  const { editor } = openEditor('<div>^word|</div>', {
    cfg_scroll_parent: document.body,
    cfg_fix_virtual_width: 1,
  });
  editor.el.style.height = '600px';
  document.body.append(spacer);
  const findCopy = () => find(document, '.e_editor_virtual_toolbar');
  // The browser fires `scroll` some time after `scrollTo`, so listening afterwards is early
  // enough. The position must really change, or the promise would stay open.
  const isShownAt = async (top: number) => {
    window.scrollTo(0, top);
    await new Promise((resolve) => document.addEventListener('scroll', resolve, { once: true }));
    return findCopy()?.style.display === '';
  };
  const { top } = editor.el.getBoundingClientRect();
  // The editor is 600 pixels high. After 100 pixels its text is still in view and needs the copy;
  // after 2000 it is gone, and so is the copy.
  expect(await isShownAt(top + 100)).toBe(true);
  expect(findCopy()?.getBoundingClientRect()).toMatchObject({
    top: 0,
    width: editor.getToolbar()?.getDomNode().offsetWidth,
  });
  await click('.e_editor_virtual_toolbar [_id=bold]');
  expect(editor.getContent()).toContain('<b>word</b>');
  expect(await isShownAt(top + 2000)).toBe(false);
});

describe('font names', () => {
  // `Shared` belongs to both items, in different case and once in quotes. The later item wins it,
  // as the third case shows. In a list of names, the first known one decides.
  const list: FontFamilyItem[] = [
    { value: 'Alpha,Shared', html: 'first' },
    { value: 'Beta', ext: "'shared'", html: 'second' },
  ];
  const map = getFontFamilyItem.createFontFamilyMap(list);
  test.each([
    [`'ALPHA' , Beta`, 'first'],
    ['Unknown, beta', 'second'],
    ['shared', 'second'],
    ['', undefined],
  ])('%s', (fontFamily, expected) => {
    expect(getFontFamilyItem(fontFamily, map)?.html).toBe(expected);
  });
});
