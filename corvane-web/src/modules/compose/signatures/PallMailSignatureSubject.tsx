/*
 * Renders a translated signature title followed by a small coloured tag, whose style is exported
 * for use elsewhere.
 */
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Title = styled.span`
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 20px;
`;

/**
 * With no vertical padding, the line height alone makes the tag 20px high, matching the title's
 * line despite the smaller font.
 */
export const SignatureTag = styled.span`
  display: inline-block;
  margin-left: 6px;
  padding: 0 5px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme }) => theme.signatureTipsBackgroundColor};
  color: ${({ theme }) => theme.signatureTipsTextColor};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 20px;
`;

export function PallMailSignatureSubject() {
  const { t } = useTranslation();
  return (
    <Title>
      {t('pallmail.label.signature.title')}
      <SignatureTag>{t('pallmail.label.signature.tips')}</SignatureTag>
    </Title>
  );
}
