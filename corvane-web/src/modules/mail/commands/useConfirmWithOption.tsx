import { CorVaneCheckbox } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useUserAgent } from '#web/hooks/index.ts';

const Content = styled.div`
  display: flex;
  flex-direction: column;
  gap: 12px;
  overflow-wrap: anywhere;
`;

interface Question {
  title: string;
  content: ReactNode;
  /** The label of a checkbox below the content, which starts unticked. */
  optionLabel?: string;
  okText?: string;
  cancelText?: string;
}

export function useConfirmWithOption() {
  const { confirm } = useUserAgent();
  return async ({ title, content, optionLabel, ...buttons }: Question) => {
    let isOptionTicked = false;
    const { isConfirmed, isDismissed } = await confirm({
      ...buttons,
      title,
      content: (
        <Content>
          {content}
          {optionLabel && (
            <CorVaneCheckbox
              onChange={({ target }) => {
                isOptionTicked = target.checked;
              }}
            >
              {optionLabel}
            </CorVaneCheckbox>
          )}
        </Content>
      ),
    });
    return { isConfirmed, isDismissed, isOptionTicked };
  };
}
