/*
 * Renders five blocks with the first-render plugin, one that replaces a block and one that
 * captures the context, then polls until the other four are shown and no key is left waiting.
 */
import { useContext } from 'react';
import { expect, it } from 'vitest';
import type { Plugin } from '../../engine/index.ts';
import { Block } from '../../model/index.ts';
import { renderOstrand } from '../testing/renderOstrand.tsx';
import {
  createPerfFirstRenderPlugin,
  type FirstRender,
  FirstRenderContext,
} from './firstRender.tsx';

it('shows the rest of a document a frame later, and waits for nothing that never comes', async () => {
  let firstRender: FirstRender | null = null;
  function Probe() {
    firstRender = useContext(FirstRenderContext);
    return null;
  }
  const probe: Plugin = {
    renderEditable: (_, __, next) => (
      <>
        {next()}
        <Probe />
      </>
    ),
  };
  // Without `next()`, nothing behind this hook renders the block, so no slice there can take its
  // key out of the set.
  const hide: Plugin = {
    renderNode: ({ node }, _, next) => (node.text === 'hidden' ? <i /> : next()),
  };
  const perf = createPerfFirstRenderPlugin({
    isFirstRenderSlice: Block.isBlock,
    firstFrameSize: 4,
  });
  const texts = ['one', 'two', 'three', 'hidden', 'five'];
  const { shown } = await renderOstrand(texts, { plugins: [hide, perf, probe] });
  await expect.poll(shown).toEqual(['one', 'two', 'three', 'five']);
  // Keys that no mount removes go once a frame leaves the set's size unchanged, since the manager
  // then clears it.
  await expect.poll(() => firstRender?.delayRenderSlices.size).toBe(0);
});
