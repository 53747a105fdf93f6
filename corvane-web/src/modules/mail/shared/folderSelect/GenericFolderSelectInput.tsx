import {
  CorVaneInputDropdown,
  DownArrowLOutlinedIcon,
  focusRingCss,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import { type AriaAttributes, type CSSProperties, type ReactNode, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { pickerWidth } from '../pickerParts.ts';

const Field = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  gap: 8px;
  box-sizing: border-box;
  width: 100%;
  height: 32px;
  padding: 0 11px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextTertiary};
  text-align: start;

  &:hover:enabled {
    border-color: ${({ theme }) => theme.colorPrimary};
  }

  > :first-child {
    ${textEllipsisCss}
    flex: 1;
  }

  &:disabled {
    background: ${({ theme }) => theme.colorOverlayHover};
    color: ${({ theme }) => theme.colorTextDisabled};
    cursor: not-allowed;
  }

  &:enabled > [data-chosen='true'] {
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

/** As wide as the field, and at least as a picker. */
const Popup = styled.div`
  min-width: ${pickerWidth}px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
`;

export interface GenericFolderSelectInputProps
  extends Pick<AriaAttributes, 'aria-label' | 'aria-labelledby' | 'aria-describedby'> {
  value?: { folderId: string; folderName?: string };
  /** Shown without a value, instead of "All folders". */
  placeholder?: string;
  disabled?: boolean;
  dropdownStyle?: CSSProperties;
  renderOverlay: (close: () => void) => ReactNode;
}

/** A closed field that shows a folder's name and opens a picker. */
export function GenericFolderSelectInput({
  value,
  placeholder,
  dropdownStyle,
  renderOverlay,
  ...aria
}: GenericFolderSelectInputProps) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const field = useRef<HTMLButtonElement>(null);
  function close() {
    setIsOpen(false);
    field.current?.focus();
  }
  return (
    <CorVaneInputDropdown
      trigger={['click']}
      open={isOpen}
      onOpenChange={setIsOpen}
      destroyOnHidden
      styles={{ root: dropdownStyle }}
      popupRender={() => <Popup>{renderOverlay(close)}</Popup>}
    >
      <Field ref={field} role="combobox" aria-haspopup="dialog" aria-expanded={isOpen} {...aria}>
        <span data-chosen={value !== undefined} title={value?.folderName}>
          {value ? value.folderName : (placeholder ?? t('mail.folder.all'))}
        </span>
        <DownArrowLOutlinedIcon size={14} />
      </Field>
    </CorVaneInputDropdown>
  );
}
