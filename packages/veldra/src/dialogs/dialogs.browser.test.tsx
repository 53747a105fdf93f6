/*
 * Checks dialogs, icons and the state colours in a real browser, where focus, hover and computed
 * styles can be observed. Dialogs opened by function calls live in roots of their own, so the
 * tests find them through the page and not through a render result. Each dialog test ends with its
 * dialog gone, as `dialog` has to match a single element in the next one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from '../controls/Button.tsx';
import { CheckboxInner } from '../controls/Checkbox.tsx';
import { IconBase } from '../icons/IconBase.tsx';
import { CircleLoadingBetaNormal } from '../icons/icons.ts';
import { VeldraProvider } from '../theme/VeldraProvider.tsx';
import { Modal } from './Modal.tsx';

const dialog = page.getByRole('dialog');

// The locale is fixed before each test, as the tests look up the button by its English label 'OK'.
beforeEach(async () => {
  await render(<VeldraProvider locale="en-US" />);
});

it('asks, and returns the focus', async () => {
  const opener = await render(<button type="button">Opener</button>);
  opener.getByRole('button').element().focus();
  const onCancel = vi.fn();
  // `confirm` works without Modal as its `this`; the message functions, such as `warning`, read
  // `this.makeMessageModal` and need it.
  const { confirm } = Modal;
  const { destroy } = confirm({ title: 'Release?', width: 0, onCancel });
  await expect.element(dialog).toHaveAccessibleName('Release?');
  // A width of 0 counts as none, so ConfirmDialog uses 420.
  await expect.element(dialog).toHaveStyle({ width: '420px' });
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onCancel).toHaveBeenCalledOnce();
  await expect.element(opener.getByRole('button')).toHaveFocus();
  // The dialog is gone by now, so this second call has to pass without an error.
  destroy();
});

it('stays open while OK works', async () => {
  // Keeps the work of OK pending until `resolve`, so the disabled button can be seen in between.
  const work = Promise.withResolvers<void>();
  const onOk = vi.fn(() => work.promise);
  Modal.confirm({ onOk });
  const ok = page.getByRole('button', { name: 'OK' });
  await ok.click();
  await expect.element(ok).toBeDisabled();
  work.resolve();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onOk).toHaveBeenCalledOnce();
});

it('tells something with one button', async () => {
  Modal.warning({ title: 'Storm', content: 'Double the lines.' });
  // Title, content and label follow each other without a space; a Cancel button would add its own
  // text here.
  await expect.element(dialog).toHaveTextContent('StormDouble the lines.OK');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

it('renders icons from their description', async () => {
  const { container } = await render(
    <>
      <IconBase
        name="loading"
        viewBox="0 0 4 4"
        path={['M0 0h1', 'M0 1h1']}
        pathColors={['red']}
        rotate={90}
        style={{ opacity: 0.5 }}
        onClick={() => undefined}
        testid="a"
        className="mine"
      />
      <CircleLoadingBetaNormal name="other" tabIndex={0} onClick={() => undefined} />
    </>,
  );
  const [first, second] = container.querySelectorAll<HTMLElement>('[role=img]');
  expect(first).toHaveClass('vlicon', 'vlicon-loading', 'mine');
  expect([first?.dataset.testid, first?.tabIndex, second?.tabIndex]).toEqual(['Icon_a', -1, 0]);
  const drawing = first?.querySelector('svg');
  expect(drawing).toHaveClass('vlicon-spin');
  expect(drawing?.style).toMatchObject({ transform: 'rotate(90deg)', opacity: '0.5' });
  const fills = [...(drawing?.children ?? [])].map((path) => path.getAttribute('fill'));
  // There is one path colour for two paths, so the second path gets 'inherit'.
  expect(fills).toEqual(['red', 'inherit']);
  expect(second?.querySelector('svg')).not.toHaveClass('vlicon-spin');
  await expect.element(page.getByRole('img', { name: 'other' })).toBeVisible();
});

it('shows the states of buttons and checkboxes', async () => {
  const checkbox = { $checked: false, $disabled: false, $indeterminate: false };
  const { container } = await render(
    <>
      <Button>Hovered</Button>
      <Button className="active" />
      <Button disabled onlyIcon />
      <Button disabled />
      <CheckboxInner {...checkbox} $checked />
      <CheckboxInner {...checkbox} $checked $disabled $indeterminate />
      <CheckboxInner {...checkbox} />
    </>,
  );
  // The pointer rests on one element only, so the pressed look of the second button has to come
  // from its class `active`.
  await page.getByText('Hovered').hover();
  const looks = [...container.children].map((element) => {
    const { color, backgroundColor, borderTopColor } = getComputedStyle(element);
    return [color, backgroundColor, borderTopColor];
  });
  const [white, transparent, blue] = ['rgb(255, 255, 255)', 'rgba(0, 0, 0, 0)', 'rgb(0, 137, 255)'];
  const disabledText = 'rgba(23, 26, 29, 0.24)';
  expect(looks.slice(0, 4)).toEqual([
    ['rgb(57, 163, 255)', white, 'rgba(0, 137, 255, 0.48)'],
    ['rgb(0, 101, 213)', 'rgba(0, 137, 255, 0.12)', 'rgba(0, 137, 255, 0.48)'],
    [disabledText, transparent, expect.anything()],
    [disabledText, white, expect.anything()],
  ]);
  // The first four looks are buttons, the rest are boxes. The box that is checked, disabled and
  // indeterminate is blue, because indeterminate is decided before disabled.
  expect(looks.slice(4).map(([, background]) => background)).toEqual([blue, blue, transparent]);
});
