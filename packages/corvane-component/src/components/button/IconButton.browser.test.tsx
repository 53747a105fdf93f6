import { tokens } from 'corvane-design-tokens';
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { CorVaneTooltip } from '../tooltip/CorVaneTooltip.tsx';
import { IconButton } from './IconButton.tsx';

it('is square, lets its caller decide, and shows a tooltip while it is disabled', async () => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <IconButton title="Reply" icon="R" />
      <IconButton title="Send" icon="S" size={18} type="submit" />
      <CorVaneTooltip title="Nothing to print">
        <IconButton title="Print" hasTooltip icon="P" disabled />
      </CorVaneTooltip>
    </KitThemeProvider>,
  );
  const reply = screen.getByRole('button', { name: 'Reply' });
  await expect.element(reply).toHaveStyle({ width: '32px', height: '32px' });
  await expect.element(reply).toHaveAttribute('type', 'button');
  const send = screen.getByRole('button', { name: 'Send' });
  await expect.element(send).toHaveStyle({ width: '18px', height: '18px' });
  await expect.element(send).toHaveAttribute('type', 'submit');

  await screen.getByRole('button', { name: 'Print' }).hover();
  await expect.element(screen.getByRole('tooltip')).toHaveTextContent('Nothing to print');
});
