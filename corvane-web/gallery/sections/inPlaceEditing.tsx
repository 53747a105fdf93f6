/*
 * Shows a list of folders whose names are edited in place, with a refusal when the name is taken.
 * The button of a row starts the edit, the hook hands back the editor node, and the row whose id
 * is active draws that node instead of its name. On submit, the result tells the hook whether the
 * name was accepted.
 */
import { message } from 'antd';
import { err, ok } from 'corvane-err-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, ErrorMessage, useExclusiveInPlaceEditor } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Editing in place';

const Folders = styled.ul`
  width: 280px;
  margin: 0;
  padding: 0;
  list-style: none;

  li {
    display: flex;
    align-items: center;
    justify-content: space-between;
    gap: 8px;
    height: 32px;
  }
`;

export function Section() {
  const { t } = useTranslation();
  const [toasts, contextHolder] = message.useMessage();
  // The keys are the row ids that startEdit receives and onSubmit gets back.
  const [folders, setFolders] = useState({ a: 'Newsletters', b: 'Travel', c: 'Offers' });
  const { activeId, editorNode, startEdit } = useExclusiveInPlaceEditor({
    maxLength: 240,
    onSubmit: async ({ id, value }) => {
      // The wait of 600 milliseconds makes the time between submitting and the answer visible.
      await new Promise((resolve) => setTimeout(resolve, 600));
      // The comparison is exact: renaming Travel to "Offers" is refused, while "offers" passes.
      if (Object.values(folders).includes(value)) {
        const error = { code: 'FOLDER_NAME_TAKEN', reason: 'two folders of one name' };
        toasts.error(
          <ErrorMessage message="Another folder has this name." code={error.code} t={t} />,
        );
        // The same code goes to the toast and to the hook, which learns of the refusal only from
        // this result.
        return err(error);
      }
      // The updater form builds on the state as it is after the wait, so a change made meanwhile
      // to another folder is kept.
      setFolders((current) => ({ ...current, [id]: value }));
      return ok();
    },
  });
  return (
    <Specimens title="Names of a list">
      {contextHolder}
      <Specimen label="a name that another folder has is refused">
        <Folders>
          {Object.entries(folders).map(([id, name]) => (
            <li key={id}>
              {id === activeId ? editorNode : name}
              <CorVaneButton
                size="small"
                type="text"
                aria-label={`Rename ${name}`}
                onClick={() => startEdit({ id, defaultValue: name })}
              >
                Rename
              </CorVaneButton>
            </li>
          ))}
        </Folders>
      </Specimen>
    </Specimens>
  );
}
