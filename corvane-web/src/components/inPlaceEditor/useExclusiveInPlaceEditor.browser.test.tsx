import { type EitherResult, err, ok } from 'corvane-err-utils';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ErrorMessage } from '../feedback/ErrorMessage.tsx';
import { renderInKit } from '../testing/renderInKit.tsx';
import { useExclusiveInPlaceEditor } from './useExclusiveInPlaceEditor.tsx';

type Outcome = EitherResult<undefined>;
const refusal = err({ code: 'FOLDER_NAME_TAKEN', reason: 'taken', traceId: 'abcdef123' });

interface Submission {
  id: string;
  value: string;
  response: (response: Outcome) => void;
}

/** Two folders whose save waits for the test to resolve it. */
function Folders({ submissions }: { submissions: Submission[] }) {
  const { t } = useTranslation();
  const [failure, setFailure] = useState<Outcome>();
  const { activeId, editorNode, startEdit } = useExclusiveInPlaceEditor({
    onSubmit: async (submission) => {
      const response = await new Promise<Outcome>((resolve) => {
        submissions.push({ ...submission, response: resolve });
      });
      setFailure(response);
      return response;
    },
  });
  return (
    <>
      {['Travel', 'Offers'].map((name) => (
        <div key={name} data-testid={name}>
          {name === activeId ? editorNode : name}
          <button type="button" onClick={() => startEdit({ id: name, defaultValue: name })}>
            Rename {name}
          </button>
        </div>
      ))}
      {failure?.isErr() && (
        <p role="alert">
          <ErrorMessage {...failure.value} message="The name is taken" t={t} />
        </p>
      )}
    </>
  );
}

it('keeps the text and the focus where they are when saving is refused', async () => {
  const submissions: Submission[] = [];
  const screen = await renderInKit(<Folders submissions={submissions} />);
  const editor = screen.getByRole('textbox', { name: 'Name' });
  await screen.getByRole('button', { name: 'Rename Travel' }).click();
  await userEvent.keyboard('Trips{Enter}');
  await expect.element(editor).toBeDisabled();
  await userEvent.keyboard('{Enter}');
  expect(submissions).toMatchObject([{ id: 'Travel', value: 'Trips' }]);

  submissions[0]?.response(refusal);
  const alert = screen.getByRole('alert');
  await expect
    .element(alert)
    .toHaveTextContent('The name is taken (error code: FOLDER_NAME_TAKEN-abcdef)');
  await expect.element(editor).toHaveValue('Trips');
  await userEvent.keyboard(' 2{Enter}');
  submissions[1]?.response(ok());
  await expect.element(editor).not.toBeInTheDocument();
  expect(submissions[1]).toMatchObject({ id: 'Travel', value: 'Trips 2' });
});

it.each([
  ['success', ok()],
  ['refusal', refusal],
])('leaves another item’s editor alone when a late %s arrives', async (_, response) => {
  const submissions: Submission[] = [];
  const screen = await renderInKit(<Folders submissions={submissions} />);
  const editor = screen.getByRole('textbox', { name: 'Name' });
  await screen.getByRole('button', { name: 'Rename Travel' }).click();
  await userEvent.keyboard('Trips{Enter}');
  await screen.getByRole('button', { name: 'Rename Offers' }).click();
  await userEvent.keyboard('Bids{Enter}');

  expect(submissions).toHaveLength(2);
  submissions[0]?.response(response);
  await new Promise((resolve) => requestAnimationFrame(resolve));
  await expect.element(screen.getByTestId('Offers').getByRole('textbox')).toHaveValue('Bids');
  await expect.element(editor).toBeDisabled();
});

it('saves a new name when the user goes elsewhere, and leaves the focus there', async () => {
  const submissions: Submission[] = [];
  const screen = await renderInKit(<Folders submissions={submissions} />);
  const editor = screen.getByRole('textbox', { name: 'Name' });
  const other = screen.getByRole('button', { name: 'Rename Offers' });
  await screen.getByRole('button', { name: 'Rename Travel' }).click();
  const focus = (target: typeof other) => (target.element() as HTMLElement).focus();
  focus(other);
  focus(editor);
  await userEvent.keyboard('Trips');
  // As when the window loses the focus.
  editor.element().dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  focus(screen.getByRole('button', { name: 'Save' }));
  await expect.element(editor).toHaveValue('Trips');
  expect(submissions).toEqual([]);

  focus(other);
  await expect.element(editor).toBeDisabled();
  expect(submissions).toMatchObject([{ id: 'Travel', value: 'Trips' }]);
  submissions[0]?.response(refusal);
  await expect.element(editor).toBeEnabled();
  await expect.element(editor).toHaveValue('Trips');
  await expect.element(other).toHaveFocus();

  focus(editor);
  await userEvent.keyboard('{Escape}');
  await expect.element(editor).not.toBeInTheDocument();
  expect(submissions).toHaveLength(1);
});

it('is left by Escape, but not by the keys of an input method', async () => {
  const submissions: Submission[] = [];
  const screen = await renderInKit(<Folders submissions={submissions} />);
  const editor = screen.getByRole('textbox', { name: 'Name' });
  await screen.getByRole('button', { name: 'Rename Travel' }).click();
  for (const key of ['Enter', 'Escape']) {
    const composing = new KeyboardEvent('keydown', { key, bubbles: true, isComposing: true });
    editor.element().dispatchEvent(composing);
  }
  await expect.element(editor).toBeEnabled();
  expect(submissions).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(editor).not.toBeInTheDocument();
  await expect.element(screen.getByRole('button', { name: 'Rename Travel' })).toHaveFocus();
});
