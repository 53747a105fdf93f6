import { AutoComplete, type AutoCompleteProps, type RefSelectProps } from 'antd';
import { textEllipsisCss } from 'corvane-component';
import type { RefAttributes } from 'react';
import { css, styled } from 'styled-components';

export const CorVaneAutoCompletePopupClassName = 'corvane-autocomplete-popup';

/** Part of the page's global style: the look of auto-complete fields and their popups. */
export const CorVaneAutoCompleteGlobalCSS = css`
  .${CorVaneAutoCompletePopupClassName}.ant-select-dropdown {
    padding: 0;
    border: 1px solid ${({ theme }) => theme.colorBorderFourth};
    box-shadow: ${({ theme }) => theme.shadowPrimary};
    /* The popup waits for the animation's end, and takes Escape until then. Without a duration, none is reported. */
    animation-duration: 1ms !important;

    .ant-select-item {
      padding: 0;
    }

    .ant-select-item-empty {
      display: none;
    }
  }

  .ant-select-auto-complete .ant-select-placeholder {
    padding: 0;
    font-size: ${({ theme }) => theme.fontSizeM};
    line-height: 22px;
  }
`;

/** A text field that offers what the typed text may mean. */
export function CorVaneAutoComplete({
  classNames,
  ...others
}: AutoCompleteProps & RefAttributes<RefSelectProps>) {
  return (
    <AutoComplete
      {...others}
      classNames={(info) => {
        const own = typeof classNames === 'function' ? classNames(info) : classNames;
        const popupClasses = [own?.popup?.root, CorVaneAutoCompletePopupClassName];
        return { ...own, popup: { ...own?.popup, root: popupClasses.filter(Boolean).join(' ') } };
      }}
    />
  );
}

/** The title of a group of options. */
export const CorVaneAutoCompleteGroupLabel = styled.div`
  padding: 0 16px;
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 32px;
  ${textEllipsisCss}
`;
