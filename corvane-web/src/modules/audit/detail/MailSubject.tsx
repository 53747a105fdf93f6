/*
 * Shows a subject as a heading with its full text in a tooltip, and hands the text's element to
 * the keyword highlighter.
 */
import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { CorVaneTooltip } from '#web/components/index.ts';
import { useKeywordHighlight } from './mailViews.ts';

/**
 * Fits the heading to its text, so the tooltip is placed at the words and not at the middle of the
 * pane.
 */
const Line = styled.h2`
  ${textEllipsisCss}
  width: fit-content;
  max-width: 100%;
  margin: 0 0 12px;
  font-size: ${({ theme }) => theme.fontSizeXL};
  font-weight: 600;
  line-height: 28px;
`;

export function MailSubject({
  subject,
  highlightKeywords,
}: {
  subject: string;
  highlightKeywords?: readonly string[];
}) {
  const setHighlighted = useKeywordHighlight(highlightKeywords);
  return (
    <CorVaneTooltip title={subject} placement="bottom">
      <Line>
        <span ref={setHighlighted}>{subject}</span>
      </Line>
    </CorVaneTooltip>
  );
}
