import type { ReactNode } from 'react';
import { styled } from 'styled-components';

export const PreviewNotice = styled.div`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 20px;
  height: 100%;
  padding: 0 96px;
  font-size: ${({ theme }) => theme.fontSizeL};
  text-align: center;
  overflow-wrap: anywhere;
`;

export function UnsupportedPreview({
  iconUrl,
  message,
  additionalAction,
}: {
  iconUrl: string;
  message: string;
  additionalAction?: ReactNode;
}) {
  return (
    <PreviewNotice>
      <img src={iconUrl} alt="preview-file-type-icon" width={96} height={96} />
      <div>{message}</div>
      {additionalAction}
    </PreviewNotice>
  );
}
