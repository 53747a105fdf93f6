import { classNames } from 'pall-calendar';
import { type CSSProperties, memo } from 'react';
import { styled } from 'styled-components';
import { KitIcon } from '../KitIcon.tsx';

interface PureCheckboxProps {
  checked: boolean;
  className?: string;
  checkboxStyle?: CSSProperties;
  onChange?(checked: boolean): void;
}

const Box = styled.span`
  display: inline-flex;
`;

/** Only the look of a checkbox: the row around it takes the focus and has the role. */
export const PureCheckbox = memo(
  ({ checked, className, checkboxStyle, onChange }: PureCheckboxProps) => (
    <Box
      className={classNames(className, checked ? 'checked' : 'check')}
      style={checkboxStyle}
      onClick={() => onChange?.(!checked)}
    >
      <KitIcon kind={checked ? 'icon_checkbox_select' : 'icon_checkbox'} width={20} />
    </Box>
  ),
);
