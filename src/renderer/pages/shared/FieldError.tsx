import { ErrorFilledIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Line = styled.p`
  display: flex;
  gap: 6px;
  margin: 8px 0 0;
  color: ${({ theme }) => theme.colorTextError};
  font-size: 13px;
  line-height: 20px;

  svg {
    margin-top: 3px;
  }
`;

const Code = styled.span`
  display: block;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 12px;
  overflow-wrap: anywhere;
`;

export interface FieldErrorProps {
  id?: string;
  message: string;
  /** What support requests. */
  code?: string | undefined;
}

/** Says below a field what is wrong with what it has led to. */
export function FieldError({ id, message, code }: FieldErrorProps) {
  const { t } = useTranslation();
  return (
    <Line id={id} role="alert">
      <ErrorFilledIcon size={14} />
      <span>
        {message}
        {code && <Code>{t('desktop.login.errorCode', { code })}</Code>}
      </span>
    </Line>
  );
}
