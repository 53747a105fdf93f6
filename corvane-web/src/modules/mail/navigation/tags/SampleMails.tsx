import {
  CorVaneButton,
  TagAIFilledIcon,
  textEllipsisCss,
  useReactiveValue,
} from 'corvane-component';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { ErrorMessage, skeletonCss } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { Empty } from './Empty.tsx';
import type { RuleMatching } from './useRuleMatching.ts';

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

const SampleMailItemSkeleton = () => (
  <Item aria-hidden>
    <Bar style={{ width: 120 }} />
    <Bar style={{ width: 260 }} />
  </Item>
);

function SampleMailItem({ stableMimeId, tagName, tagColor }: TagLook & { stableMimeId: string }) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const model = useMemo(
    () => mailSDK.getMailDetailRM({ mailId: stableMimeId }),
    [mailSDK, stableMimeId],
  );
  const { detail: mail, error } = useReactiveValue(model).value;
  if (!mail) return error ? null : <SampleMailItemSkeleton />;
  return (
    <Item>
      <strong>{mail.from?.name || mail.from?.displayEmail}</strong>
      <span>{mail.subject || t('misctext.subject.none')}</span>
      <small>
        <TagAIFilledIcon size={14} style={{ color: tagColor }} />
        {tagName}
      </small>
    </Item>
  );
}

export function SampleMails({
  matching: { mailIds, isMatching, hasStartedMatching, error },
  onStartMatching,
  ...tag
}: TagLook & { matching: RuleMatching; onStartMatching: () => void }) {
  const { t } = useTranslation();
  if (isMatching && mailIds.length === 0) {
    return (
      <List aria-busy>
        {[1, 2, 3, 4, 5].map((key) => (
          <SampleMailItemSkeleton key={key} />
        ))}
      </List>
    );
  }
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
  if (mailIds.length === 0) {
    const key = hasStartedMatching ? 'mail.tag.matching.emails.empty' : 'mail.tag.matching.hint';
    return <Empty style={centred} subTitle={t(key)} />;
  }
  return (
    <List aria-label={t('mail.tag.matching.emails')}>
      {mailIds.map((id) => (
        <SampleMailItem key={id} stableMimeId={id} {...tag} />
      ))}
    </List>
  );
}
