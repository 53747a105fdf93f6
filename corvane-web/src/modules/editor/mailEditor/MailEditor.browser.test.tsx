// biome-ignore-all lint/suspicious/noTemplateCurlyInString: mail-merge variables look like that
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  inputMethod,
  parseHtml,
  renderEditor,
  shownText,
} from '../testing/renderEditor.tsx';
import { buildComposeToolbarConfig } from './composeToolbarConfig.ts';

// Each selector picks one text: p is the user's own, b lies in the signature and i in the quote.
// Only the first may keep the mark.
it('marks no spelling mistake in a signature or a quote', async () => {
  const { root } = await renderEditor(
    '<p>Mine</p><div class="corvane-signature"><b>Northmere</b></div><blockquote class="corvane-quote"><i>Portline</i></blockquote>',
  );
  // The style of a pseudo-element can be computed without a marked word, so the result does not
  // hang on a dictionary.
  const getMark = (selector: string) =>
    getComputedStyle(root.querySelector(selector) ?? root, '::spelling-error').textDecorationLine;
  expect(['p', 'b', 'i'].map(getMark)).toEqual(['spelling-error', 'none', 'none']);
});

// A round trip: the first editor is dark and has a folded quote, and the second, which is not
// dark, starts from nothing but the peeked HTML. Their exports must match, except for the style of
// the mention.
it('has for a backup what another editor reads as the same mail', async () => {
  const rows = '<p style="color:red">Berth</p>'.repeat(130);
  const first = await renderEditor(
    `<div>Hi <input type="button" class="__tervix_at_block_" title="ada@example.test" value="@Ada"> and <b>all</b></div>
    <ol><li>Crane<ul><li>brakes</li></ul></li></ol><table border="1"><tr><td>1,200</td></tr></table>
    <div class="corvane-signature"><img src="/attachment/a.png" width="20">Northmere</div>${rows}
    <blockquote class="corvane-quote"><p>Earlier</p></blockquote>`,
    { isDark: true, collapseQuote: true },
  );
  // A dark editor writes the styles of a mention in another order.
  const normalize = (html: string) => html.replace(/(<input[^>]*) style="[^"]*"/, '$1');
  // Both forms are read before the unmount. The peeked one is what a backup would store, the other
  // is the export to compare with.
  const [peeked, html] = [first.handle.peekContent() ?? '', first.html()];
  // It is sent as it is if the user adds nothing.
  expect(peeked).not.toContain('--darkColor');
  await first.unmount();
  const second = await renderEditor(peeked, { collapseQuote: true });
  expect(normalize(second.html())).toBe(normalize(html));
});

describe('a folded quote', () => {
  // The style element is there because its CSS would count as text and could reach the user's own
  // paragraphs. Without it, the text of the quote is "EarlierOldest".
  const quote =
    '<blockquote class="corvane-quote" style="margin:0"><style>p{color:red}</style><p>Earlier</p><blockquote style="color:gray">Oldest</blockquote></blockquote>';

  // Two readings are compared throughout: root.textContent is what the editor holds, and text() is
  // the body with the quote, folded or not.
  it('stays out of the editor but in the body, through unfolding, undo and source mode', async () => {
    const { root, text, select } = await renderEditor(
      `<style>p{font-size:20px}</style><p>Hi</p>${quote}`,
      {
        collapseQuote: true,
      },
    );
    select('Hi', 'end');
    await userEvent.keyboard('!');
    expect([root.textContent, text()]).toEqual(['Hi!', 'Hi!EarlierOldest']);
    expect(root.innerHTML).toContain('20px');

    await button('Show quoted text').click();
    expect([root.textContent, text()]).toEqual(['Hi!EarlierOldest', 'Hi!EarlierOldest']);
    // Unfolding is one undo step: the quote leaves the editor again, but the body must not lose
    // it.
    await button('Undo').click();
    expect([root.textContent, text()]).toEqual(['Hi!', 'Hi!EarlierOldest']);
    await button('Redo').click();
    expect(text()).toBe('Hi!EarlierOldest');
    // Folds the quote once more, so that source mode opens while it is outside the editor.
    await button('Undo').click();

    await button('HTML source').click();
    await expect.element(button('Show quoted text')).toBeDisabled();
    // Even an emptied source leaves the folded quote in the body, as the user could not see that
    // it was there to delete.
    await page.getByRole('textbox', { name: 'HTML source' }).fill('');
    expect(text()).toBe('EarlierOldest');
  });

  it.each([true, false])('is sent as it came but for edits; folded: %s', async (fold) => {
    const table =
      '<table style="float:left;zoom:1"><tbody><tr><td>Earlier</td><td><dl><dd>Kept</dd></dl></td></tr></tbody></table>';
    // The greedy pattern runs from the style element to the last closing p, so the table takes the
    // place of "Earlier" and its CSS, while the nested "Oldest" stays behind it.
    const layout = quote.replace(/<style>.*<\/p>/, `<center>${table}</center>`);
    const { html, text, select, handle } = await renderEditor(`<p>Hi</p>${layout}`, {
      collapseQuote: fold,
    });
    // From here on the quote is in the editor in both cases, so that the same edits can be made to
    // it.
    if (fold) await button('Show quoted text').click();
    select('Hi', 'end');
    // These edits touch only the user's own part: a character, a new line and bold text. The
    // markup of the quote must come out unchanged, character for character.
    await userEvent.keyboard('!{Enter}{Control>}b{/Control}Bold');
    // In the replacement, $& stands for the matched text, so the outer tag becomes <blockquote
    // _quote="1" class=…. A string pattern replaces the first match only, and the nested
    // blockquote stays as it is.
    const original = fold ? layout.replace('<blockquote', '$& _quote="1"') : layout;
    expect(html()).toContain(original);

    // An edit inside the quote may change the edited text alone. The float, the zoom and the
    // definition list around it have to survive.
    select('Earlier', 'end');
    await userEvent.keyboard('?');
    const edited = original.replace('Earlier', 'Earlier?');
    expect(html()).toContain(edited);
    // So does a backup, and what comes back after a crash.
    expect(handle.peekContent()).toContain(edited);
    expect(text()).toBe('Hi!BoldEarlier?KeptOldest');
    // With the added character gone, the export must equal the untouched quote again, not just
    // resemble it.
    await userEvent.keyboard('{Backspace}');
    expect(html()).toContain(original);
  });

  // The second editor is asked to fold, too, so only something in the draft itself can keep the
  // quote open.
  it('stays unfolded in a draft that is opened again', async () => {
    const first = await renderEditor(`<p>Hi</p>${quote}`, { collapseQuote: true });
    await button('Show quoted text').click();
    const draft = first.html();
    await first.unmount();
    const { root } = await renderEditor(draft, { collapseQuote: true });
    expect(root.textContent).toBe('HiEarlierOldest');
  });

  it.each([
    ['text follows it', `<p>Hi</p>${quote}<p>PS</p>`],
    ['the user made it', '<p>Hi</p><blockquote>Mine</blockquote>'],
  ])('is not folded when %s', async (_name, html) => {
    // Equal readings mean that nothing is held back outside the editor.
    const { root, text } = await renderEditor(html, { collapseQuote: true });
    expect(root.textContent).toBe(text());
    // textContent would include the CSS of a style element, so that is taken out of the expected
    // HTML before it is parsed.
    expect(text()).toBe(parseHtml(html.replace(/<style>.*?<\/style>/, '')).textContent);
  });

  it.each([
    ['', 'Hi'],
    ['<p>PS</p>', 'HiEarlierOldestPS'],
  ])('of a long mail followed by %j is folded by the same rules', async (after, shown) => {
    // The comment adds 200,000 characters but no text, so the mail is long while the expected text
    // stays short. Without anything behind it the quote folds and "Hi" is left; with "PS" behind
    // it everything is shown.
    const long = quote.replace('<p>', `<!--${'x'.repeat(200_000)}--><p>`);
    const { root, html } = await renderEditor(`<p>Hi</p>${long}${after}`, { collapseQuote: true });
    expect(root.textContent).toBe(shown);
    // Since [^<]* cannot cross into another tag, the colour must be on the element directly around
    // "Earlier". The rule has thus moved from the style element into the markup.
    expect(html()).toMatch(/color: red[^<]*>Earlier/);
    expect(html()).not.toContain('<style');
  });

  it.each([true, false])('keeps its styles to itself; folded: %s', async (collapseQuote) => {
    // A rule for body would colour the whole mail if it got out of the quote. The user's paragraph
    // must stay a bare p, while the black background ends up inside the quote.
    const dark = quote.replace('p{color:red}', 'body{color:white;background:black}p{color:red}');
    const { body } = await renderEditor(`<p>Hi</p>${dark}`, { collapseQuote });
    expect(body().querySelector('p')?.outerHTML).toBe('<p>Hi</p>');
    expect(body().querySelector('.corvane-quote')?.outerHTML).toMatch(/black.*color: red[^<]*>Ear/);
  });

  // The new content takes the place of the folded quote as well, and a single undo has to bring
  // back both parts.
  it('is replaced with the body, and comes back with it on undo', async () => {
    const { handle, text } = await renderEditor(`<p>Hi</p>${quote}`, { collapseQuote: true });
    handle.setContent('<p>New</p>');
    expect(text()).toBe('New');
    await button('Undo').click();
    expect(text()).toBe('HiEarlierOldest');
  });
});

// The third person has no name, so the mention of that one shows the address instead.
describe('mentions', () => {
  const people = [
    { name: 'Ada', addr: 'ada@example.test' },
    { name: '林伟', addr: 'lin@example.test' },
    { name: '', addr: 'orders@example.test' },
  ];
  // Matches a part of the name or address, with case. An empty query and "example.test" both find
  // all three, "Ada" finds one and "firm.test" finds nobody.
  const searchPeople = async (query: string) =>
    people.filter((it) => `${it.name} ${it.addr}`.includes(query));
  // Counts the options at this moment without waiting, so the tests poll it until the search has
  // answered.
  const options = () => page.getByRole('option').elements().length;

  it('replaces the typed text by the chosen people and leaves the caret after them', async () => {
    const onMentionSelect = vi.fn();
    const { select, body, text } = await renderEditor('<div>Hiend</div>', {
      searchPeople,
      onMentionSelect,
    });
    // The caret is between "Hi" and "end", which shows later whether typing went on behind the
    // mentions or at the end of the text.
    select('Hi', 'end');
    await userEvent.keyboard('@');
    await page.getByTestId('mention-tick-orders@example.test').click();
    await page.getByTestId('mention-tick-ada@example.test').click();
    await userEvent.keyboard('{Enter}and @');
    await expect.poll(options).toBe(3);
    await userEvent.keyboard('{ArrowDown}');
    // The focus stays in the text while the arrow keys move through the list, so a screen reader
    // learns of the chosen option only through this attribute. It must name the option that is
    // marked as selected.
    const readOut = document.activeElement?.getAttribute('aria-activedescendant');
    expect(page.getByRole('option', { selected: true }).element().id).toBe(readOut);
    // The query comes from an input method here: "lin" is still being composed, and the committed
    // character then leaves one match.
    await inputMethod.compose('lin');
    await inputMethod.commit('林');
    await expect.poll(options).toBe(1);
    await userEvent.keyboard('{Enter}x');

    const mentions = [...body().querySelectorAll('input')].map(
      ({ value, title }) => `${value} ${title}`,
    );
    // The order is that of ticking, not of the list: orders was ticked before Ada. The third
    // mention comes from the second panel.
    expect(mentions).toEqual([
      '@orders@example.test orders@example.test',
      '@Ada ada@example.test',
      '@林伟 lin@example.test',
    ]);
    // Mentions are buttons and add no text. What remains is "Hi", a space after the first two,
    // "and ", a space after the third, then "x" and "end"; hence the two spaces in a row.
    expect(text()).toBe('Hi and  xend');
    // The callback gets the people of the latest choice, not those chosen before.
    expect(onMentionSelect).toHaveBeenLastCalledWith([people[1]]);
  });

  it('offers nobody in exchange for what is written after someone has been ticked', async () => {
    const { handle, text } = await renderEditor('', { searchPeople });
    handle.focus();
    await userEvent.keyboard('@Ada');
    await page.getByTestId('mention-tick-ada@example.test').click();
    await expect.element(button('Mention 1 person')).toBeVisible();
    // Text that goes on after the tick no longer looks for a person. Choosing now would replace
    // these words, so the offer has to go.
    await userEvent.keyboard(' has them');
    await expect.element(button('Mention 1 person')).not.toBeInTheDocument();
    expect(text()).toBe('@Ada has them');
  });

  // Nobody matches "firm.test", so Enter must start a new line as usual.
  it('leaves a quickly typed email address alone', async () => {
    const { handle, body } = await renderEditor('', { searchPeople });
    handle.focus();
    await userEvent.keyboard('bob@firm.test{Enter}next');
    expect([...body().children].map(({ textContent }) => textContent)).toEqual([
      'bob@firm.test',
      'next',
    ]);
  });

  it('mentions nobody when Enter follows an address whose domain matches people', async () => {
    const onMentionSelect = vi.fn();
    const { handle, body } = await renderEditor('', { searchPeople, onMentionSelect });
    handle.focus();
    await userEvent.keyboard('bob@');
    // Waits until the panel is surely open with all three people. The domain typed next still
    // matches them all, which is when Enter could be taken for a choice.
    await expect.poll(options).toBe(3);
    await userEvent.keyboard('example.test{Enter}next');
    expect([...body().children].map(({ textContent }) => textContent)).toEqual([
      'bob@example.test',
      'next',
    ]);
    expect(onMentionSelect).not.toHaveBeenCalled();
  });

  it('are passed by Tab on the way out of the text and back', async () => {
    const mention =
      '<input type="button" class="__tervix_at_block_" value="@Ada" title="ada@example.test">';
    const { select, text } = await renderEditor(
      `<div>one ${mention}</div><blockquote class="corvane-quote">Earlier</blockquote>`,
      { collapseQuote: true },
    );
    // The next Tab stop must be the button below the text, although the mention in between is a
    // button as well.
    select('one', 'end');
    await userEvent.keyboard('{Escape}{Tab}');
    await expect.element(button('Show quoted text')).toHaveFocus();
    // Going back must also restore the caret: " two" lands right behind "one", before the mention.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift} two');
    expect(text()).toContain('one two');
  });
});

// Name and City are known, while Other is not and stays ordinary text.
it('shows known variables as units, offers their names and exports plain text', async () => {
  const onDetect = vi.fn();
  const { root, text, html, select, rerender } = await renderEditor(
    '<div>Dear ${Name}, ${Other} end</div>',
    {
      activeVariableContext: { names: ['Name', 'City'], onDetect },
    },
  );
  const units = () =>
    [...root.querySelectorAll('[data-template-variable]')].map((it) => it.textContent);
  await expect.poll(units).toEqual(['${Name}']);
  select(' end', 'start');
  await button('Insert field').click();
  await expect.element(page.getByRole('option', { name: 'City' })).toBeVisible();
  // The exclamation mark is typed straight after the choice, to show that the caret is behind the
  // new unit and not inside it.
  await userEvent.keyboard('{ArrowDown}{Enter}!');
  expect(units()).toEqual(['${Name}', '${City}']);
  expect(text()).toBe('Dear ${Name}, ${Other}${City}! end');
  // The lock on a unit and zero-width characters serve the editor only and must not be sent.
  expect(html()).not.toMatch(/contenteditable|\u200b/);
  // Detection reports every variable in the text, in order, including the unknown Other.
  expect(onDetect).toHaveBeenLastCalledWith(['Name', 'Other', 'City']);
  // Closing the panel without a choice leaves nothing behind, and typing goes on where it stopped.
  await button('Insert field').click();
  await userEvent.keyboard('{Escape}!');
  expect(text()).toBe('Dear ${Name}, ${Other}${City}!! end');

  // The units follow the names: Name turns back into text as it is no longer known, and City stays
  // a unit.
  await rerender({ activeVariableContext: { names: ['City'] } });
  await expect.poll(units).toEqual(['${City}']);
});

// One card is in the initial content and the other is inserted later, so both ways into the editor
// are covered.
it('opens document cards with a web URL only, and locks inserted ones', async () => {
  const openLinkExternal = vi.fn();
  const card = (href: string) =>
    `<a class="pall-doc-link" contenteditable="false" href="${href}"><span>Plan</span></a>`;
  const { handle, element, body } = await renderEditor(
    `<div>${card('ftp://example.test/a')} text</div>`,
    { openLinkExternal },
  );
  handle.insertHtml(card('https://example.test/doc'));
  await element('a[href^="ftp"]').click();
  await element('a[href^="https"]').click();
  // Both cards were clicked, but only the https one reaches the host.
  expect(openLinkExternal.mock.calls).toEqual([[{ url: 'https://example.test/doc' }]]);
  expect(body().querySelectorAll('a.pall-doc-link[contenteditable="false"]')).toHaveLength(2);
});

it('lays out the toolbar around the items of the host', () => {
  const all = { hasExtra: true, hasTemplates: true, hasVariables: true };
  expect(buildComposeToolbarConfig({ ...all, aiMode: 'ai-toolbar' }).join(' ')).toMatch(
    /^ai-tools-toggle \| toolbar-extra template \| insert-variable \| undo .* link source emoji signature \| hr superscript subscript$/,
  );
  // The AI button comes after the first separator, behind the group that ends with clearFormat,
  // and not at the front like the AI toggle.
  expect(buildComposeToolbarConfig({ aiMode: 'ai-button' }).join(' ')).toContain(
    'clearFormat | ai-button | fontName',
  );
});

it('shows the assistant’s button and its row of tools', async () => {
  const openAssistant = vi.fn();
  const { handle } = await renderEditor('', {
    enableAi: {
      mode: 'ai-button',
      content: 'Write for me',
      toolbar: 'Tools',
      openAssistant,
      // The handle has to pass this answer on, as the editor itself does not know what the
      // assistant inserted.
      hasInsertedAiGeneratedContent: () => true,
    },
  });
  await button('Write for me').click();
  expect(openAssistant).toHaveBeenCalledOnce();
  await expect.element(shownText('Tools')).toBeVisible();
  expect(handle.hasInsertedAiGeneratedContent()).toBe(true);
});
