/*
 * Draws the sample area of the smart tag editor from the state of a matching run. The checks run
 * in a fixed order: placeholders while nothing has been found, then an error with a retry button,
 * then an empty text, then the mails. The tag's name and colour come from the form, so the samples
 * preview the tag as it is being edited.
 */
import { CorVaneButton, TagAIFilledIcon, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { ErrorMessage, skeletonCss } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Empty } from './Empty.tsx';
import type { RuleMatching, SampleMail } from './useRuleMatching.ts';

const List = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;
`;

const Item = styled.li`
  display: flex;
  align-items: center;
  gap: 12px;
  height: 44px;
  padding: 0 12px;

  & + & {
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  > * {
    ${textEllipsisCss}
  }

  > strong {
    flex: 0 0 120px;
    font-weight: 500;
  }

  > span {
    flex: 1;
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  > small {
    display: flex;
    align-items: center;
    gap: 4px;
    max-width: 120px;
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

const Bar = styled.div`
  ${skeletonCss}
  height: 12px;
`;

const centred = { height: '100%' };

interface TagLook {
  tagName: string;
  tagColor: string;
}

/**
 * Hidden from assistive technology, since the list around it already says that it is busy.
 */
const SampleMailItemSkeleton = () => (
  <Item aria-hidden>
    <Bar style={{ width: 120 }} />
    <Bar style={{ width: 260 }} />
  </Item>
);

function SampleMailItem({ mail, tagName, tagColor }: TagLook & { mail: SampleMail }) {
  const { t } = useTranslation();
  return (
    <Item>
      <strong>{mail.senderName}</strong>
      <span>{mail.subject || t('misctext.subject.none')}</span>
      <small>
        <TagAIFilledIcon size={14} style={{ color: tagColor }} />
        {tagName}
      </small>
    </Item>
  );
}

/**
 * The remaining props are the tag's look, which is passed on to each item unchanged.
 */
export function SampleMails({
  matching: { mails, isMatching, hasStartedMatching, error },
  onStartMatching,
  ...tag
}: TagLook & { matching: RuleMatching; onStartMatching: () => void }) {
  const { t } = useTranslation();
  // Placeholders appear only before the first mails. While later pages load, the mails found so
  // far stay on screen.
  if (isMatching && mails.length === 0) {
    return (
      <List aria-busy>
        {[1, 2, 3, 4, 5].map((key) => (
          <SampleMailItemSkeleton key={key} />
        ))}
      </List>
    );
  }
  // This check comes before the list, so a run that fails on its second page shows the error in
  // place of the first page's mails.
  if (error) {
    return (
      <Empty
        style={centred}
        title={error.message || t('misctext.loadFailed')}
        subTitle={<ErrorMessage message="" code={error.code} traceId={error.traceId} t={t} />}
        extra={<CorVaneButton onClick={onStartMatching}>{t('misctext.retry')}</CorVaneButton>}
      />
    );
  }
  if (mails.length === 0) {
    // Tells a finished run without matches from a form where no run has started, as both have an
    // empty list.
    const key = hasStartedMatching ? 'mail.tag.matching.emails.empty' : 'mail.tag.matching.hint';
    return <Empty style={centred} subTitle={t(key)} />;
  }
  return (
    <List aria-label={t('mail.tag.matching.emails')}>
      {mails.map((mail) => (
        <SampleMailItem key={mail.mailId} mail={mail} {...tag} />
      ))}
    </List>
  );
}
