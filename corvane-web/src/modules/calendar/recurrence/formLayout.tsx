import { type ReactNode, useId } from 'react';
import { styled } from 'styled-components';
import { CorVaneRadio } from '#web/components/index.ts';

const Group = styled.div`
  display: grid;
  grid-template-columns: 72px 1fr;
  column-gap: 16px;
  margin-top: 16px;

  > span {
    color: ${({ theme }) => theme.colorTextTertiary};
    line-height: 32px;
  }

  > div {
    display: grid;
    align-content: start;
    gap: 8px;
  }
`;

export const Line = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  min-height: 32px;

  .ant-radio-wrapper {
    margin: 0;
  }

  .ant-radio-label {
    padding-right: 0;
  }
`;

export function Section(props: { label: string; minHeight?: number; children: ReactNode }) {
  const id = useId();
  return (
    <Group role="group" aria-labelledby={id} style={{ minHeight: props.minHeight }}>
      <span id={id}>{props.label}</span>
      <div>{props.children}</div>
    </Group>
  );
}

/** One alternative with its own fields. Changing a field should select it, too. */
export function Alternative(props: {
  group: string;
  label: string;
  isChosen: boolean;
  onChoose: () => void;
  children?: ReactNode;
}) {
  return (
    <Line>
      <CorVaneRadio name={props.group} checked={props.isChosen} onChange={props.onChoose}>
        {props.label}
      </CorVaneRadio>
      {props.children}
    </Line>
  );
}
