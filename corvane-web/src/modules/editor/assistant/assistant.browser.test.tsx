import { t } from 'i18next';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { parseHtml, renderEditor } from '../testing/renderEditor.tsx';
import { prepareCommands } from './prepareCommands.tsx';
import { getReferenceRange, getRoosterReferenceRange } from './referenceRange.ts';
import { useRoosterAiAssistantController } from './useAssistantReference.ts';

const signature = '<div class="corvane-signature">Ada</div>';

it.each([
  [`<p>Text</p><p><br></p>${signature}`, '<p>Text</p>', true],
  [`<p><img></p>${signature}`, '<p><img></p>', false],
  [`<p>\u200b </p>${signature}`, undefined, false],
  ['<blockquote>Earlier</blockquote><p>Text</p>', undefined, false],
])('takes the written part of %s', (html, expected, countsInLegacyEditor) => {
  const body = parseHtml(html);
  const content = getRoosterReferenceRange(body)?.cloneContents();
  expect(content && [...content.children].map(({ outerHTML }) => outerHTML).join('')).toBe(
    expected,
  );
  expect(getReferenceRange(body.ownerDocument) !== undefined).toBe(countsInLegacyEditor);
});

it('follows the selection, also while the focus is elsewhere', async () => {
  const { root, select } = await renderEditor(`<div>one two</div><div>three</div>${signature}`);
  const { result } = await renderHook(() => useRoosterAiAssistantController(root));
  const reference = () =>
    `${result.current.referenceInfo?.type}: ${result.current.referenceInfo?.range}`;
  expect(result.current.closestInsertAnchor?.textContent).toBe('three');

  select('two');
  await userEvent.keyboard('{Alt>}{F10}{/Alt}');
  getSelection()?.removeAllRanges();
  await expect.poll(reference).toBe('selected: two');
  select('two', 'end');
  await expect.poll(reference).toBe('all: one twothree');
  select('three');
  await expect.poll(reference).toBe('selected: three');
  await userEvent.keyboard('{Control>}a{/Control}');
  await expect.poll(reference).toBe('all: one twothree');
});

it("takes only text for content in the classic editor's frame", async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => frame.remove());
  const body = frame.contentDocument?.body;
  if (!body) throw new Error('The frame has no document.');
  const read = async (html: string) => {
    body.innerHTML = html;
    const { result } = await renderHook(() => useRoosterAiAssistantController(body));
    return result.current.referenceInfo?.range.toString();
  };
  expect(await read(`<p><img></p>${signature}`)).toBeUndefined();
  expect(await read(`<p>Text</p><p><br></p>${signature}`)).toBe('Text');
});

it('lists four prompt templates directly and the rest under "More"', () => {
  const setPromptTemplate = vi.fn();
  const commandsFor = (names: string) =>
    prepareCommands(
      { composePromptTemplates: [...names].map((name) => ({ name, template: `${name}!` })) },
      { setPromptTemplate },
      t,
    )[0]?.children;
  expect(commandsFor('')).toBeUndefined();
  expect(commandsFor('abcd')?.map(({ key }) => key)).toEqual([...'abcd']);
  commandsFor('abcde')
    ?.find(({ key }) => key === 'template-more')
    ?.children?.[0]?.exec?.();
  expect(setPromptTemplate).toHaveBeenCalledWith({ template: 'e!' });
});
