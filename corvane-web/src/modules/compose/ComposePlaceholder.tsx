/*
 * Stands in a compose tab and lists the recipients and the subject, read from the composer's
 * reactive value so that they follow its changes. The subject also becomes the tab's title.
 * Mounting starts the composer.
 */
import { useReactiveValue } from 'corvane-component';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { useTabTitle } from '#web/layout/index.ts';
import { TabPlaceholder, type TabViewProps } from '#web/service/tabs/index.ts';
import type { ComposeTabProps } from './tabs/composeTabConfig.ts';

const Fields = styled.div`
  max-width: 480px;
  margin-top: 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;
`;

/** Shows whom the requested mail is for and what it is about. */
export function ComposePlaceholder({ tabProps: { composer } }: TabViewProps<ComposeTabProps>) {
  const { t } = useTranslation();
  const { toRecipients, ccRecipients, subject } = useReactiveValue(composer).value.mailData;
  useTabTitle({ iconType: 'compose', text: subject });
  // React takes an effect's return value for a cleanup function, so `void` drops whatever init
  // returns.
  useEffect(() => void composer.init(), [composer]);

  // Without recipients the joined text is '', and the row is left out below.
  const fields = [
    ['label.colon.to', toRecipients.map(({ email }) => email).join(', ')],
    ['label.colon.cc', ccRecipients.map(({ email }) => email).join(', ')],
    ['label.colon.subject', subject],
  ] as const;
  return (
    <TabPlaceholder>
      <Fields>
        {fields.map(([key, value]) => value && <div key={key}>{t(key) + value}</div>)}
      </Fields>
    </TabPlaceholder>
  );
}
