/*
 * Renders a mail block of 600 by 1000 pixels in either view and checks its shown width while the
 * same mounted pane is resized, then the pane's final height.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, it, onTestFinished } from 'vitest';
import { HtmlRendererV2 } from '../HtmlRendererV2.tsx';
import { HtmlRenderer } from '../legacy/index.ts';

it.each([
  {
    name: 'the newer view shrinks a slightly wide mail, and scrolls a very wide one',
    Renderer: HtmlRendererV2,
    widthAt300: 600,
    heightAt480: 800,
  },
  {
    name: 'the older view narrows a wide block',
    Renderer: HtmlRenderer,
    widthAt300: 300,
    heightAt480: 1000,
  },
])('$name, and follows the pane', async ({ Renderer, widthAt300, heightAt480 }) => {
  const pane = document.body.appendChild(document.createElement('div'));
  const root = createRoot(pane);
  onTestFinished(() => {
    root.unmount();
    pane.remove();
  });
  const body = '<div style="width: 600px; height: 1000px"></div>';
  flushSync(() => root.render(<Renderer title="Mail" body={body} />));
  const shownWidth = () =>
    pane
      .querySelector('iframe')
      ?.contentDocument?.querySelector('div:not([_cr])')
      ?.getBoundingClientRect().width;

  // The newer view zooms by pane over block: 540 / 600 gives 0.9, but 300 / 600 gives 0.5, below
  // minZoom, so the block stays 600 wide. The last width gives 0.8, hence the height of 800.
  for (const [paneWidth, width] of [
    [540, 540],
    [300, widthAt300],
    [450, 450],
    [800, 600],
    [480, 480],
  ] as const) {
    pane.style.width = `${paneWidth}px`;
    await expect.poll(shownWidth).toBe(width);
  }
  await expect.poll(() => pane.offsetHeight).toBe(heightAt480);
});
