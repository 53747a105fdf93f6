/*
 * Checks the messages and the agreement dialog in a real browser, where heights, focus and
 * top-level visibility are those a user would get. The tests render a component, act through roles
 * and names, and compare the recorded calls or the page. Each test is independent of the others.
 */
import { expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ProtocolModal } from '../dialogs/ProtocolModal.tsx';
import { DarkWaterMark } from './DarkWaterMark.tsx';
import { ErrorMessage } from './ErrorMessage.tsx';
import { getStr } from './getStr.ts';
import { ImageWithCheckBox } from './ImageWithCheckBox.tsx';
import { PendingMessage } from './PendingMessage.tsx';
import { SelectMessage } from './SelectMessage.tsx';

test('turns the border once in even steps', () => {
  // Takes the percentage and the start angle out of each key frame, so "25% { … from 90deg"
  // becomes [25, 90].
  const readSteps = (num: number) =>
    [...getStr(num).matchAll(/([\d.]+)% \{.*from ([\d.]+)deg/g)].map(([, percent, angle]) => [
      Number(percent),
      Number(angle),
    ]);
  expect(readSteps(4)).toEqual([
    [0, 0],
    [25, 90],
    [50, 180],
    [75, 270],
    [100, 360],
  ]);
  // Eleven divides neither 100 nor 360 evenly, but the last frame has index 11, and (11 * 360) /
  // 11 is 360 again, so the turn closes without a jump.
  expect(readSteps(11).at(-1)).toEqual([100, 360]);
});

it('folds a long quotation until the user unfolds it', async () => {
  const Quotation = ({ height }: { height: number }) => (
    <SelectMessage citeContent={<div style={{ height }} />} sendContent="Shorten" />
  );
  const { rerender, unmount } = await render(<Quotation height={400} />);
  const more = page.getByRole('button', { name: '查看更多' });
  await more.click();
  // The same instance gets a higher quotation. If it were measured again, 800 would exceed the
  // limit of 180 and the button would come back.
  await rerender(<Quotation height={800} />);
  await expect.element(more).not.toBeInTheDocument();
  // The lower quotation needs a fresh mount, because the height is read only then.
  await unmount();
  await render(<Quotation height={120} />);
  await expect.element(more).not.toBeInTheDocument();
});

it('asks for the agreement once', async () => {
  const [onConfirm, onCancel] = [vi.fn(), vi.fn()];
  await render(<ProtocolModal locale={{}} onConfirm={onConfirm} onCancel={onCancel} />);
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveAccessibleName('文档AI使用承诺函');
  await expect.element(page.getByRole('button', { name: '我已阅读并同意以上内容' })).toBeVisible();
  await page.getByRole('button', { name: '拒绝' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Counts the calls of both callbacks: refusing must cancel once and must not confirm.
  expect([onConfirm, onCancel].map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
});

it('reports the chosen action, and leaves the focus in the editor', async () => {
  const onAction = vi.fn();
  await render(
    <>
      <input aria-label="Editor" />
      <PendingMessage
        content="The selected text"
        onAction={onAction}
        actions={[{ key: 'shorten' }, { key: 'translate', items: ['English', 'Italiano'] }]}
      />
    </>,
  );
  await page.getByRole('button', { name: 'shorten' }).click();
  await page.getByRole('button', { name: 'translate' }).click();
  const editor = page.getByLabelText('Editor');
  // The focus goes to the input while the menu is open, so the check after the click tells whether
  // choosing an entry moves it.
  editor.element().focus();
  await page.getByRole('menuitem', { name: 'Italiano' }).click();
  await expect.element(editor).toHaveFocus();
  // Each call has one argument, the path of keys: a plain action gives one key, an entry of a
  // submenu comes behind the key of its action.
  expect(onAction.mock.calls).toEqual([[['shorten']], [['translate', 'Italiano']]]);
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

it('offers a retry and a selection only where there is something to repeat or select', async () => {
  const [onSelect, onClickImage] = [vi.fn(), vi.fn()];
  const handlers = { onSelect, onClickImage, minHeight: 80 };
  const url = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  await render(
    <>
      <ErrorMessage reason="No answer" />
      <ImageWithCheckBox url="" {...handlers} />
      <ImageWithCheckBox url={url} isSelected {...handlers} />
    </>,
  );
  await expect.element(page.getByRole('alert')).toHaveTextContent('No answer');
  // The locator has to match a single element, so this also shows that the picture with the empty
  // URL has no checkbox.
  const checkbox = page.getByRole('checkbox');
  await expect.element(checkbox).toBeChecked();
  await checkbox.click();
  // A click on the checkbox reports the URL once and must not count as a click on the image, too.
  expect([onSelect.mock.calls, onClickImage.mock.calls]).toEqual([[[url]], []]);
});

it('shows the content only over its watermark, and never an older one', async () => {
  const older = Promise.withResolvers<{ result: string }>();
  const picture = (name: string) => `data:image/svg+xml,${name}`;
  const getOlder = () => older.promise;
  const getNewer = async () => ({ result: picture('newer') });
  const fail = () => Promise.reject(new Error('offline'));
  const { rerender, container } = await render(
    <DarkWaterMark getImageUrl={fail}>Content</DarkWaterMark>,
  );
  await rerender(<DarkWaterMark getImageUrl={getOlder}>Content</DarkWaterMark>);
  // The first request has failed and the second is still open, so there is no watermark yet and
  // the content must not appear.
  expect(container).toBeEmptyDOMElement();
  await rerender(<DarkWaterMark getImageUrl={getNewer}>Content</DarkWaterMark>);
  await expect.element(page.getByText('Content')).toBeVisible();
  const { backgroundImage } = (container.firstElementChild as HTMLElement).style;
  // The name is looked up in its Base64 form, because the style is expected to hold the picture's
  // data in that encoding.
  expect(backgroundImage).toContain(btoa('newer'));
  older.resolve({ result: picture('older') });
  // Waits for a fetch after the late answer. Reactions to a promise run later than the line that
  // resolves it, so comparing at once would pass before the component could react.
  await fetch(picture('older'));
  expect((container.firstElementChild as HTMLElement).style.backgroundImage).toBe(backgroundImage);
});
