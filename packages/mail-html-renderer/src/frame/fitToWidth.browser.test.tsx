import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, it, onTestFinished } from 'vitest';
import { HtmlRendererV2 } from '../HtmlRendererV2.tsx';

it('shrinks a slightly wide mail, scrolls a very wide one, and follows the pane', async () => {
  const pane = document.body.appendChild(document.createElement('div'));
  const root = createRoot(pane);
  onTestFinished(() => {
    root.unmount();
    pane.remove();
  });
  const body = '<div style="width: 600px; height: 1000px"></div>';
  flushSync(() => root.render(<HtmlRendererV2 title="Mail" body={body} />));
  const shownWidth = () =>
    pane.querySelector('iframe')?.contentDocument?.querySelector('div')?.getBoundingClientRect()
      .width;

  for (const [paneWidth, width] of [
    [540, 540],
    [300, 600],
    [450, 450],
    [800, 600],
    [480, 480],
  ] as const) {
    pane.style.width = `${paneWidth}px`;
    await expect.poll(shownWidth).toBe(width);
  }
  await expect.poll(() => pane.offsetHeight).toBe(800);
});
