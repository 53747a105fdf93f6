import { type MouseEvent, memo, useState } from 'react';
import { styled } from 'styled-components';
import { useOpenForeignLink } from '#web/hooks/index.ts';
import { copySelection, dragSelection } from '#web/utils/copySelection.ts';
import { type AnswerBlock, createAnswerBlocks } from './createAnswerBlocks.ts';
import { plainToDisplayNodes } from './plainToDisplayNodes.tsx';

const Answer = styled.div`
  overflow-wrap: anywhere;
  user-select: text;

  > :last-child > :last-child {
    margin-bottom: 0 !important;
  }

  a {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }

  pre {
    overflow-x: auto;
    margin: 0 0 12px;
    padding: 8px 12px;
    border-radius: ${({ theme }) => theme.radiusSecondary};
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

type FinishHtml = (html: string) => string;

const Block = memo(function Block({
  html,
  text,
  finishHtml,
}: Omit<AnswerBlock, 'key'> & { finishHtml?: FinishHtml }) {
  if (html === undefined) return <div>{plainToDisplayNodes(text)}</div>;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: `createAnswerBlocks` has sanitised it.
  return <div dangerouslySetInnerHTML={{ __html: finishHtml?.(html) ?? html }} />;
});

/**
 * An answer of the assistant in Markdown, which may still grow. Nothing in it loads by itself, and
 * only a click opens a link.
 */
export function AnswerText({
  text,
  isComplete,
  finishHtml,
}: {
  text: string;
  isComplete: boolean;
  /** Puts back the URLs that the request had stand-ins for. */
  finishHtml?: FinishHtml;
}) {
  const openForeignLink = useOpenForeignLink();
  const [update] = useState(createAnswerBlocks);

  function openLink(event: MouseEvent) {
    const link = event.target instanceof Element && event.target.closest('a[href]');
    if (!link || event.button > 1) return;
    event.preventDefault();
    const url = link.getAttribute('href') ?? '';
    if (/^(?:https?|mailto):/i.test(url)) openForeignLink({ url });
  }

  return (
    <Answer
      onClick={openLink}
      onAuxClick={openLink}
      onCopy={(event) => copySelection(event.nativeEvent, event.currentTarget)}
      onDragStart={(event) => dragSelection(event.nativeEvent, event.currentTarget)}
    >
      {update(text, isComplete).map(({ key, ...block }) => (
        <Block key={key} {...block} finishHtml={finishHtml} />
      ))}
    </Answer>
  );
}
