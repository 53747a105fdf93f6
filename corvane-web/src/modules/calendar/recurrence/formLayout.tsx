import { Fragment, type ReactNode, useId } from 'react';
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
`;

const Words = styled.span`
  display: contents;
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

/** By the names of their places in a sentence. */
type Controls = Readonly<Record<string, ReactNode>>;

/**
 * Puts controls where a text such as "Every <interval/> days" has their places. Its words are labels of
 * the control `htmlFor`.
 */
export function Sentence(props: { text: string; controls?: Controls; htmlFor?: string }) {
  const { text, controls = {}, htmlFor } = props;
  return text.split(/<(\w+)\/>/).map((piece, index) => {
    const isPlace = index % 2 === 1;
    if (isPlace) return <Fragment key={piece}>{controls[piece]}</Fragment>;
    if (!piece.trim()) return null;
    return htmlFor ? (
      <label key={piece} htmlFor={htmlFor}>
        {piece}
      </label>
    ) : (
      <span key={piece}>{piece}</span>
    );
  });
}

/** One alternative with its own fields. Typing in one selects it; so should choosing a value. */
export function Alternative(props: {
  group: string;
  sentence: string;
  controls?: Controls;
  isChosen: boolean;
  onChoose: () => void;
}) {
  const id = useId();
  return (
    <Line>
      <CorVaneRadio
        id={id}
        aria-labelledby={`${id}sentence`}
        name={props.group}
        checked={props.isChosen}
        onChange={props.onChoose}
      />
      <Words id={`${id}sentence`} onInput={props.onChoose}>
        <Sentence text={props.sentence} controls={props.controls} htmlFor={id} />
      </Words>
    </Line>
  );
}
