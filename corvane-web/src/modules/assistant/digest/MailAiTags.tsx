import { AIColoredStarsFilledIcon } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AdditionalTagName, parseMailAiAdditionalTags } from './additionalTags.ts';

const titleKeys = {
  approval: 'ai.tag.approval',
  invitation: 'ai.tag.invitation',
  question: 'ai.tag.question',
  urgent: 'ai.tag.urgent',
} as const;

const Frame = styled.div`
  display: inline-flex;
  align-items: center;
  gap: 6px;
  padding: 4px 16px 4px 0;
  vertical-align: middle;
`;

const List = styled.ul`
  display: flex;
  flex-wrap: wrap;
  gap: 4px;
  margin: 0;
  padding: 0;
  list-style: none;

  li {
    padding: 0 6px;
    border-radius: ${({ theme }) => theme.radiusSecondary};
    color: ${({ theme }) => theme.colorTextSecondary};
    background: ${({ theme }) => theme.colorOverlayHover};
    font-size: ${({ theme }) => theme.fontSizeS};
    line-height: 20px;
  }
`;

/** What the assistant noted about a mail as it arrived. */
export function MailAiTags({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const { aiAdditionalTags: stored } = mail.clientExtraInfo;
  const tags = parseMailAiAdditionalTags(typeof stored === 'string' ? stored : undefined);
  const names = Object.keys(tags) as AdditionalTagName[];
  if (names.length === 0) return null;
  return (
    <Frame>
      <AIColoredStarsFilledIcon size={16} />
      <List aria-label={t('ai.tag.list')}>
        {names.map((name) => (
          <li key={name}>{t(titleKeys[name])}</li>
        ))}
      </List>
    </Frame>
  );
}
