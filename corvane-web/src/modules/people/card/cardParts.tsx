import {
  CopyOutlinedIcon,
  CorVaneTooltip,
  focusRingCss,
  IconButton,
  InformationThereOutlinedIcon,
  resetNativeButtonCss,
} from 'corvane-component';
import { Fragment, type ReactNode } from 'react';
import { styled } from 'styled-components';
import { useCopyText } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Fields = styled.dl`
  display: grid;
  grid-template-columns: 80px minmax(0, 1fr);
  gap: 4px 12px;
  margin: 0;
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 24px;

  dt {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  dd {
    display: flex;
    align-items: flex-start;
    justify-content: space-between;
    gap: 4px;
    margin: 0;
    overflow-wrap: anywhere;
    user-select: text;
  }

  button {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

export interface DescriptionField {
  key: string;
  label: string;
  value: ReactNode;
}

export function DescriptionList({ fields }: { fields: readonly DescriptionField[] }) {
  return (
    <Fields>
      {fields.map(({ key, label, value }) => (
        <Fragment key={key}>
          <dt>{label}</dt>
          <dd data-testid={`description-list-value-${key}`}>{value}</dd>
        </Fragment>
      ))}
    </Fields>
  );
}

export function Copy({ content }: { content: string }) {
  const { t } = useTranslation();
  const copyText = useCopyText();
  return (
    <IconButton
      size={24}
      title={t('common.copy')}
      aria-description={content}
      icon={<CopyOutlinedIcon size={14} />}
      onClick={() => copyText(content)}
    />
  );
}

export const copyable = (text: string | undefined) =>
  text && (
    <>
      <span>{text}</span>
      <Copy content={text} />
    </>
  );

const CardButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 32px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextPrimary};

  svg {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-disabled='true'] {
    background: none;
    opacity: 0.4;
    cursor: not-allowed;
  }
`;

/** A disabled one is not a disabled control, so that its tooltip still says why. */
export function CardButtonItem({
  title,
  icon,
  action,
  disabled,
  tips,
}: {
  title: string;
  icon?: ReactNode;
  action: () => void;
  disabled?: boolean;
  tips?: string;
}) {
  return (
    <CardButton
      type="button"
      aria-disabled={disabled}
      aria-description={tips}
      onClick={disabled ? undefined : action}
    >
      {icon}
      {title}
      {tips && (
        <CorVaneTooltip title={tips} getPopupContainer={() => document.body}>
          <span style={{ display: 'flex' }}>
            <InformationThereOutlinedIcon size={14} />
          </span>
        </CorVaneTooltip>
      )}
    </CardButton>
  );
}
