import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';
import { PlainTextEditor } from './PlainTextEditor.tsx';

const quote = `${'-'.repeat(66)}\nFrom: Jonas\nSubject: Lunch?\n\n\nAt one?`;

it.each([
  ['the signature', '\n\n\nBest,\nClara'],
  ['the quote', `\n\n\n${quote}`],
  ['a quote right below the text', `\n${quote}`],
  ['nothing', '\n'],
])('goes on where the user has stopped writing, above %s', async (_name, rest) => {
  const screen = await renderInKit(
    <PlainTextEditor
      defaultValue={`Dear Jonas,\n\nyes${rest}`}
      autoFocus
      initialCaretOffset={Number.POSITIVE_INFINITY}
    />,
  );
  await userEvent.keyboard('!');
  await expect.element(screen.getByRole('textbox')).toHaveValue(`Dear Jonas,\n\nyes!${rest}`);
});
