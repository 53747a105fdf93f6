import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { applySteps } from './applySteps.ts';
import { Resizable } from './Resizable.tsx';

const text = 'Quarterly_review_of_the_northern_branch.'.repeat(32);
const hideOneMore = (hidden: number) => (hidden < text.length ? hidden + 1 : undefined);
const hideOneLess = (hidden: number) => (hidden > 0 ? hidden - 1 : undefined);

let renderings = 0;
const renderText = (hidden: number) => {
  renderings += 1;
  return <span>{text.slice(0, text.length - hidden)}</span>;
};

const Text = ({ width }: { width: number }) => (
  <div data-testid="box" style={{ width, font: '14px monospace' }}>
    <Resizable
      initialData={0}
      shrinkData={hideOneMore}
      growData={hideOneLess}
      renderData={renderText}
    />
  </div>
);

const widthOf = (element: Element) => element.getBoundingClientRect().width;

it('shows as much as fits, again whenever its width changes, in few renderings', async () => {
  const screen = await render(<Text width={20_000} />);
  const box = screen.getByTestId('box').element() as HTMLElement;
  const shown = () => box.querySelector('span')?.textContent ?? '';
  const characterWidth = widthOf(box.querySelector('span') as Element) / text.length;
  expect(shown()).toBe(text);

  renderings = 0;
  await screen.rerender(<Text width={3000} />);
  await expect.poll(() => shown().length).toBe(Math.floor(3000 / characterWidth));
  expect(renderings).toBeLessThan(30);

  box.style.width = '301px';
  await expect.poll(() => shown().length).toBe(Math.floor(301 / characterWidth));
  box.style.width = '0';
  box.style.width = '602px';
  await expect.poll(() => shown().length).toBe(Math.floor(602 / characterWidth));
  expect(box.querySelectorAll('span')).toHaveLength(1);
});

it('settles on a new width before that width is painted', async () => {
  const screen = await render(<Text width={500} />);
  const box = screen.getByTestId('box').element() as HTMLElement;
  const span = () => widthOf(box.querySelector('span') as Element);
  for (const width of [400, 120, 333, 900]) {
    box.style.width = `${width}px`;
    // The second frame's callback runs after the first frame was painted, and before any timer.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    expect(span()).toBeLessThanOrEqual(width);
    expect(span()).toBeGreaterThan(width - 10);
  }
});

it('measures again when the font of its text has arrived', async () => {
  const screen = await render(<Text width={500} />);
  const box = screen.getByTestId('box').element() as HTMLElement;
  const span = () => widthOf(box.querySelector('span') as Element);
  expect(span()).toBeGreaterThan(490);
  box.style.fontSize = '28px';
  expect(span()).toBeGreaterThan(900);
  document.fonts.dispatchEvent(new Event('loadingdone'));
  await expect.poll(span).toBeLessThanOrEqual(500);
});

it('applies steps up to the bound of the data', () => {
  const upToThree = (data: number) => (data < 3 ? data + 1 : undefined);
  expect(applySteps(0, 0, upToThree)).toEqual({ data: 0, steps: 0 });
  expect(applySteps(0, 5, upToThree)).toEqual({ data: 3, steps: 3 });
  expect(applySteps(0, 2, upToThree)).toEqual({ data: 2, steps: 2 });
});
