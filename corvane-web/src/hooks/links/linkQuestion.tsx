import type { TFunction } from 'i18next';
import { styled } from 'styled-components';

const Target = styled.div`
  max-height: 120px;
  margin-top: 12px;
  padding: 8px 12px;
  overflow: auto;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorOverlayHover};
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;
  user-select: text;

  strong {
    display: block;
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

export type LinkQuestionReason = 'external' | 'unsafe' | 'unchecked';

/** The dialog that shows where a link really leads, whatever its text says. */
export const getLinkQuestion = (t: TFunction, url: string, reason?: LinkQuestionReason) => ({
  title: t(`mail.body.link.${reason ?? 'external'}.title`),
  content: (
    <>
      {reason && t(`mail.body.link.${reason}.text`)}
      <Target dir="ltr">
        <strong>{URL.parse(url)?.host}</strong>
        {url}
      </Target>
    </>
  ),
  okText: t('mail.body.link.open'),
  isFinal: true,
});
