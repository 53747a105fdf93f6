import { useMemo } from 'react';
import { styled } from 'styled-components';
import { useAccessPolicyPermissions } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';

const ScreenOnly = styled.span`
  @media print {
    display: none;
  }
`;

/** Titles the tab with a subject, which stays out of a printed window unless printing is allowed. */
export function useMailDetailTabTitle(mailSubject: string | undefined): void {
  const { t } = useTranslation();
  const canPrint = useAccessPolicyPermissions().mailPrint === 'allowed';
  const subject = mailSubject || t('misctext.subject.none');
  const text = useMemo(
    () => (canPrint ? subject : <ScreenOnly title={subject}>{subject}</ScreenOnly>),
    [canPrint, subject],
  );
  useTabTitle({ iconType: 'mail-detail', text });
}
