/*
 * Tests the rendered editor in a real browser, where layout, focus and clipboard events can be
 * measured. They cover painting under a scaled host, events inside widgets, the placeholder,
 * unusual line ends, the selection layer and the document style. Most set up an editor with
 * renderOstrand and act on it through the functions it returns.
 */
import { expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Plugin } from '../../engine/index.ts';
import { Block, Inline } from '../../model/index.ts';
import { getCaretRects } from '../dom/caretGeometry.ts';
import { Selector } from '../dom/Selector.ts';
import { DocumentStyleContext } from '../hooks/useNodeStyle.ts';
import { Provider } from '../Provider.tsx';
import { findSelectionSlot } from '../selection/lookups.ts';
import { createValue, press, renderOstrand, withMention } from '../testing/renderOstrand.tsx';
import { Content } from './Content.tsx';

/**
 * The detached empty text node stands in for an absent leaf, so that callers get a node in either
 * case.
 */
const findText = (root: Element) =>
  root.querySelector(`[${Selector.leaf}]`)?.firstChild ?? document.createTextNode('');

// One factor shrinks and one enlarges, so a position that is scaled twice or not at all shows up
// in both directions.
it.each([0.5, 2])(
  'paints over the letters while the host shows it %s times as large',
  async (zoom) => {
    // The narrow width wraps the text, which gives ArrowDown a second line to go to.
    const style = { transform: `scale(${zoom})`, transformOrigin: '0 0', width: 150 };
    const text = 'Hello brave new world of letters';
    const { root, placeCaret, caret } = await renderOstrand([text], { style });
    await placeCaret(0, 8);
    const [place] = getCaretRects(findText(root), 8);
    const shown = caret()?.getBoundingClientRect();
    expect(Math.abs((shown?.left ?? 0) - (place?.left ?? 0))).toBeLessThan(1);
    expect(Math.abs((shown?.top ?? 0) - (place?.top ?? 0))).toBeLessThan(1);

    // The range starts at the old caret, so its first box must share the caret's left edge.
    await press('{Shift>}{ArrowDown}{/Shift}');
    const boxes = [...root.querySelectorAll('.ostrand-range > div')];
    const [first, second] = boxes.map((box) => box.getBoundingClientRect());
    expect(Math.abs((first?.left ?? 0) - (place?.left ?? 0))).toBeLessThan(1);
    // Lines are 20 pixels high before scaling, which makes 10 at 0.5 and 40 at 2.
    expect(Math.abs((first?.height ?? 0) - 20 * zoom)).toBeLessThan(2);
    // With precision 0, the second box must start within half a pixel of the first one's end.
    expect(second?.top).toBeCloseTo(first?.bottom ?? 0, 0);
  },
);

it('leaves copying and cutting in the field of a widget to that field', async () => {
  // Turns the mention into a region that isn't editable and has a field of its own; other nodes
  // render as usual.
  const widget: Plugin = {
    renderNode: ({ node, attributes }, _, next) =>
      Inline.isInline(node) ? (
        <span {...attributes} {...{ [Selector.notEditable]: 'true' }}>
          <input defaultValue="Ada" />
        </span>
      ) : (
        next()
      ),
  };
  const editor = await renderOstrand(withMention('Ask ', 'Ada', ' now'), { plugins: [widget] });
  await editor.placeCaret(0, 0);
  // With the whole document selected the editor has something to copy, so an event that it leaves
  // alone proves that the region counts.
  await press('{Control>}a{/Control}');
  for (const type of ['copy', 'cut']) {
    // It must bubble to reach the editor and be cancelable, or defaultPrevented could not become
    // true.
    const event = new ClipboardEvent(type, { bubbles: true, cancelable: true });
    editor.root.querySelector('input')?.dispatchEvent(event);
    expect(event.defaultPrevented, type).toBe(false);
  }
});

it('says what to write only while there is neither a text nor a mention', async () => {
  const options = { placeholder: 'Write to Ada' };
  // Both texts around the mention are empty, so the mention alone has to keep the hint away.
  const { root, setValue } = await renderOstrand(withMention('', 'Ada', ''), options);
  const isPlaceholderShown = () => root.textContent.includes('Write to Ada');
  expect(isPlaceholderShown()).toBe(false);
  setValue(createValue(['']));
  await expect.poll(isPlaceholderShown).toBe(true);
});

it('keeps a text with the line ends of other systems as it is while the user types', async () => {
  const editor = await renderOstrand(['one\rtwo three']);
  // 13 is the end: three letters, the line end, and nine more characters. The arrows leave and
  // return to it, so the x must come last.
  await editor.placeCaret(0, 13);
  await press('{ArrowLeft}{ArrowRight}x');
  expect(editor.reported()).toEqual(['one\rtwo threex']);
});

it('lets a host paint into the layer of the whole document', async () => {
  // The spy has to be in place before rendering to catch warnings from it.
  const warn = vi.spyOn(console, 'warn');
  const { controller, root } = await renderOstrand(['Hello']);
  const slot = findSelectionSlot(controller.value.document.key);
  expect(slot && root.contains(slot)).toBe(true);
  expect(warn).not.toHaveBeenCalled();
});

it("hands the host's document style to the plug-ins that style blocks", async () => {
  const plugin: Plugin = {
    getNodeStyle: ({ node, docStyle }) =>
      Block.isBlock(node) ? { color: (docStyle as { color: string }).color } : {},
  };
  // Rendered without renderOstrand, so that the style context can surround the provider.
  const screen = await render(
    <DocumentStyleContext value={{ color: 'rgb(1, 2, 3)' }}>
      <Provider value={createValue(['Hello'])} plugins={[plugin]}>
        <Content />
      </Provider>
    </DocumentStyleContext>,
  );
  const block = screen.getByText('Hello').element().closest(`[${Selector.leafBlock}]`);
  expect(block && getComputedStyle(block).color).toBe('rgb(1, 2, 3)');
});
