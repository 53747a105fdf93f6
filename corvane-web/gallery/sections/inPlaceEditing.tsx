import { message } from 'antd';
import { useUnescapedTFunction } from 'corvane-component';
import { err, ok } from 'corvane-err-utils';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import {
  CorVaneButton,
  ErrorMessage,
  useExclusiveInPlaceEditor,
} from '../../src/components/index.ts';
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
  const t = useUnescapedTFunction(useTranslation().t);
  const [toasts, contextHolder] = message.useMessage();
  const [names, setNames] = useState(['Newsletters', 'Travel', 'Offers']);
  const { activeId, editorNode, startEdit } = useExclusiveInPlaceEditor({
    maxLength: 240,
    onSubmit: async ({ id, value }) => {
      await new Promise((resolve) => setTimeout(resolve, 600));
      if (names.includes(value)) {
        const error = { code: 'FOLDER_NAME_TAKEN', reason: 'two folders of one name' };
        toasts.error(
          <ErrorMessage message="Another folder has this name." code={error.code} t={t} />,
        );
        return err(error);
      }
      setNames((current) => current.map((name) => (name === id ? value : name)));
      return ok();
    },
  });
  return (
    <Specimens title="Names of a list">
      {contextHolder}
      <Specimen label="a name that another folder has is refused">
        <Folders>
          {names.map((name) => (
            <li key={name}>
              {name === activeId ? (
                editorNode
              ) : (
                <>
                  {name}
                  <CorVaneButton
                    size="small"
                    type="text"
                    aria-label={`Rename ${name}`}
                    onClick={() => startEdit({ id: name, defaultValue: name })}
                  >
                    Rename
                  </CorVaneButton>
                </>
              )}
            </li>
          ))}
        </Folders>
      </Specimen>
    </Specimens>
  );
}
