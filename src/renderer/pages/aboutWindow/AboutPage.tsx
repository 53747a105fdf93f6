import { styled } from 'styled-components';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { AboutPageParams } from '#common/pageParams/index.ts';
import { BrandMark } from '#web/components/BrandMark.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogFrame } from '../shared/DialogFrame.tsx';
import { Hint } from '../shared/LoginFrame.tsx';

const Centered = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  align-items: center;
  padding-top: 8px;
  text-align: center;

  h1 {
    margin: 16px 0 4px;
    font-size: 20px;
    font-weight: 600;
    line-height: 28px;
  }
`;

const Version = styled(Hint)`
  color: ${({ theme }) => theme.colorTextSecondary};
  user-select: text;
`;

const Copyright = styled(Hint)`
  margin-top: auto;
  font-size: 12px;
`;

export function AboutPage({ appVersion, buildCommitId }: AboutPageParams) {
  const { i18n } = useTranslation();
  const { t } = useTranslation();
  const { features, package: product } = customConfiguration;
  const name = i18n.language === 'zh_CN' ? product.productNameCn : product.productNameEn;
  return (
    <DialogFrame>
      <Centered>
        <BrandMark size={64} />
        <h1>{name}</h1>
        <Version>{t('desktop.about.version', { version: appVersion })}</Version>
        {buildCommitId && (
          <Version title={buildCommitId}>
            {t('desktop.about.build', { id: buildCommitId.slice(0, 8) })}
          </Version>
        )}
        {!features.disableAboutCopyright && (
          <Copyright>
            {t('desktop.about.copyright', { year: new Date().getFullYear(), name })}
          </Copyright>
        )}
      </Centered>
    </DialogFrame>
  );
}
