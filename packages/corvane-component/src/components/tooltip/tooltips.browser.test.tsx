import { tokens } from 'corvane-design-tokens';
import { useEffect, useRef } from 'react';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { CorVaneOverflowTooltipText } from './CorVaneOverflowTooltipText.tsx';
import { CorVaneTooltip } from './CorVaneTooltip.tsx';
import { LazyTooltipText } from './LazyTooltipText.tsx';

it('shows a text whole only while it is cut off', async () => {
  const text = 'The quarterly figures are ready';
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <div data-testid="column" style={{ width: 600 }}>
        <CorVaneOverflowTooltipText> {text} </CorVaneOverflowTooltipText>
      </div>
      <button type="button">Elsewhere</button>
    </KitThemeProvider>,
  );
  const line = screen.getByText(text);
  await line.hover();
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(screen.getByRole('tooltip')).not.toBeInTheDocument();

  await screen.getByRole('button').hover();
  (screen.getByTestId('column').element() as HTMLElement).style.width = '100px';
  await line.hover();
  await expect.element(screen.getByRole('tooltip')).toHaveTextContent(text);
});

it('never keeps a click from what it covers', async () => {
  const onClick = vi.fn();
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <CorVaneTooltip title="Saves the draft" placement="bottomLeft">
        <button type="button">Save</button>
      </CorVaneTooltip>
      <button type="button" onClick={onClick} style={{ display: 'block', height: 60 }}>
        Below
      </button>
    </KitThemeProvider>,
  );
  await screen.getByRole('button', { name: 'Save' }).hover();
  await expect.element(screen.getByRole('tooltip')).toBeVisible();
  await screen.getByRole('button', { name: 'Below' }).click({ position: { x: 20, y: 20 } });
  expect(onClick).toHaveBeenCalledOnce();
});

it('opens on keyboard focus, but not when the focus is only restored', async () => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <button type="button">Before</button>
      <CorVaneTooltip title="Saves the draft">
        <button type="button">Save</button>
      </CorVaneTooltip>
    </KitThemeProvider>,
  );
  const before = screen.getByRole('button', { name: 'Before' });
  const tooltip = screen.getByRole('tooltip');
  await before.click();
  (screen.getByRole('button', { name: 'Save' }).element() as HTMLElement).focus();
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(tooltip).not.toBeInTheDocument();

  await before.click();
  await userEvent.keyboard('{Tab}');
  await expect.element(tooltip).toHaveTextContent('Saves the draft');
});

it('closes without a React warning when an effect takes the focus', async () => {
  function Field() {
    const input = useRef<HTMLInputElement>(null);
    useEffect(() => input.current?.focus(), []);
    return <input ref={input} />;
  }
  const view = (hasField: boolean) => (
    <KitThemeProvider tokens={tokens}>
      <CorVaneTooltip title="Saves the draft">
        <button type="button">Save</button>
      </CorVaneTooltip>
      {hasField && <Field />}
    </KitThemeProvider>
  );
  const screen = await render(view(false));
  // A press keeps a tooltip closed that isn't open by then.
  await screen.getByRole('button').hover();
  await expect.element(screen.getByRole('tooltip')).toBeVisible();
  await screen.getByRole('button').click();
  const logError = vi.spyOn(console, 'error');
  await screen.rerender(view(true));
  await expect.element(screen.getByRole('tooltip')).not.toBeInTheDocument();
  expect(logError.mock.calls.join()).not.toContain('flushSync');
  logError.mockRestore();
});

it.each([
  { text: 'Print', description: '' },
  { text: 'Print (F8)', description: 'Print (F8)' },
])('describes a button named "Print" as "$description"', async ({ text, description }) => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <CorVaneTooltip title={text}>
        <button type="button" aria-label="Print" />
      </CorVaneTooltip>
    </KitThemeProvider>,
  );
  const button = screen.getByRole('button');
  await button.hover();
  await expect.element(screen.getByRole('tooltip')).toHaveTextContent(text);
  await expect.element(button).toHaveAccessibleDescription(description);
});

it('closes once the pointer is elsewhere, even without a leave event', async () => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <LazyTooltipText renderTitle={() => 'Flags the mail'}>Flag</LazyTooltipText>
      <button type="button">Elsewhere</button>
    </KitThemeProvider>,
  );
  const tooltip = screen.getByRole('tooltip');
  await screen.getByText('Flag').hover();
  await expect.element(tooltip).toBeVisible();
  const pointerOver = new PointerEvent('pointerover', { bubbles: true });
  screen.getByRole('button').element().dispatchEvent(pointerOver);
  await expect.element(tooltip).not.toBeInTheDocument();
});

it('stays closed when the pointer leaves while the page is too busy to render', async () => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <LazyTooltipText renderTitle={() => 'Saves the draft'}>Save</LazyTooltipText>
    </KitThemeProvider>,
  );
  const text = screen.getByText('Save');
  await text.hover();
  const busyUntil = performance.now() + 450;
  text
    .element()
    .dispatchEvent(new MouseEvent('mouseout', { bubbles: true, relatedTarget: document.body }));
  while (performance.now() < busyUntil);
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(screen.getByRole('tooltip')).not.toBeInTheDocument();
});
