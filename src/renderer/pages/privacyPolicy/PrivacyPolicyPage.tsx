import { CorVaneButton } from 'corvane-component';
import { styled } from 'styled-components';
import type { PrivacyPolicyPageParams } from '#common/pageParams/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { DialogFooter, DialogFrame } from '../shared/DialogFrame.tsx';
import { Hint } from '../shared/LoginFrame.tsx';

const Policy = styled.iframe`
  flex: 1;
  min-height: 0;
  margin: 12px 0 16px;
  background: #fff;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
`;

export function PrivacyPolicyPage({ policyUrl }: PrivacyPolicyPageParams) {
  const { t } = useTranslation();
  const title = t('desktop.privacyPolicy.title');
  return (
    <DialogFrame title={title}>
      <Hint>{t('desktop.privacyPolicy.hint')}</Hint>
      <Policy title={title} src={policyUrl} sandbox="allow-popups allow-scripts" />
      <DialogFooter>
        <CorVaneButton onClick={() => norvo.privacyPolicy.declinePrivacyPolicy()}>
          {t('desktop.privacyPolicy.decline')}
        </CorVaneButton>
        <CorVaneButton type="primary" onClick={() => norvo.privacyPolicy.acceptPrivacyPolicy()}>
          {t('desktop.privacyPolicy.accept')}
        </CorVaneButton>
      </DialogFooter>
    </DialogFrame>
  );
}
