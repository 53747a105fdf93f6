/*
 * Renders a mail's subject, followed by its translation if there is one, and marks the given
 * keywords in it. By default it is a heading cut off after three lines; with `inline` the bare
 * span is returned, to sit inside other text.
 */
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useMailSubjectTranslation } from '../../translation/index.ts';
import { useKeywordHighlight } from '../useKeywordHighlight.ts';

const Block = styled.h2`
  display: -webkit-box;
  -webkit-box-orient: vertical;
  -webkit-line-clamp: 3;
  overflow: hidden;
  margin: 0;
  font-size: ${({ theme }) => theme.fontSizeXL};
  font-weight: 600;
  line-height: 28px;
  letter-spacing: -0.01em;
  overflow-wrap: anywhere;

  @container (width < 520px) {
    font-size: ${({ theme }) => theme.fontSizeL};
  }
`;

export function MailDetailSubject({
  subject,
  highlightKeywords,
  inline = false,
}: {
  subject?: string;
  highlightKeywords?: readonly string[];
  inline?: boolean;
}) {
  const { t } = useTranslation();
  const { translatedSubject } = useMailSubjectTranslation();
  const setHighlighted = useKeywordHighlight(highlightKeywords);
  // An empty subject gets the placeholder too, not just a missing one.
  const source = subject || t('misctext.subject.none');
  const text = translatedSubject ? `${source}（${translatedSubject}）` : source;
  const line = (
    <span ref={setHighlighted} dir="auto" style={inline ? { verticalAlign: 'middle' } : undefined}>
      {text}
    </span>
  );
  // The tooltip goes by length, not by measuring: 101 characters get one even if they fit.
  return inline ? line : <Block title={text.length > 100 ? text : undefined}>{line}</Block>;
}
