import type { ParseKeys } from 'i18next';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatCount } from '#web/utils/strings.ts';
import { PopoverShell, type PopoverShellProps } from './PopoverShell.tsx';
import { PanelButton, PanelGrid, PanelList, PanelTitle } from './panelStyles.ts';

/** None of these panels closes itself: that is up to the caller. */
export type PanelProps = Omit<PopoverShellProps, 'content'>;

type OptionsProps<Option extends { value: unknown }> = PanelProps & {
  options: readonly Option[];
  selectedValue?: Option['value'];
  onSelect: (value: Option['value']) => void;
};

const Dot = styled.span`
  flex: none;
  width: 6px;
  height: 6px;
  border-radius: 50%;

  [aria-selected='true'] > & {
    background: ${({ theme }) => theme.colorPrimary};
  }
`;

const Secondary = styled.span`
  margin-left: auto;
  padding-left: 12px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const StyleCell = styled(PanelButton)`
  justify-content: center;
  width: 44px;
  height: 36px;
  padding: 0;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
`;

export interface ListOption<Value> {
  value: Value;
  label: ReactNode;
  style?: CSSProperties;
  secondary?: string;
}

export function OptionListPopover<Value extends string | number>({
  options,
  selectedValue,
  onSelect,
  optionTestId,
  ...shell
}: OptionsProps<ListOption<Value>> & { optionTestId?: string }) {
  const rows = options.map(({ value, label, style, secondary }) => (
    <PanelButton
      key={value === '' ? 'default' : value}
      role="option"
      aria-selected={value === selectedValue}
      data-testid={optionTestId && `${optionTestId}-${value}`}
      onClick={() => onSelect(value)}
    >
      {selectedValue !== undefined && (
        <Dot aria-hidden data-testid={optionTestId && `${optionTestId}-dot-${value}`} />
      )}
      <span style={style}>{label}</span>
      {secondary && <Secondary>{secondary}</Secondary>}
    </PanelButton>
  ));
  return <PopoverShell {...shell} content={<PanelList role="listbox">{rows}</PanelList>} />;
}

export function FontSizePopover(props: OptionsProps<{ value: string; labelKey: ParseKeys }>) {
  const { t } = useTranslation();
  const options = props.options.map(({ value, labelKey }) => ({
    value,
    label: t(labelKey),
    style: { fontSize: value, lineHeight: 1.2 },
    secondary: value,
  }));
  return (
    <OptionListPopover
      {...props}
      options={options}
      testId="rooster-font-size-popover"
      optionTestId="rooster-font-size-option"
    />
  );
}

export function FontNamePopover(
  props: OptionsProps<{ value: string; label: string; fontFamily?: string }>,
) {
  const options = props.options.map((option) => ({
    ...option,
    style: { fontFamily: option.fontFamily && `${option.fontFamily}, sans-serif` },
  }));
  return <OptionListPopover {...props} options={options} />;
}

export function HeadingPopover(
  props: OptionsProps<{ value: number; label: string; fontSize: string }>,
) {
  const options = props.options.map((option) => ({
    ...option,
    style: { fontSize: option.fontSize, fontWeight: option.value > 0 ? 'bold' : undefined },
  }));
  return <OptionListPopover {...props} options={options} />;
}

export function LineHeightPopover(
  props: PanelProps & { options: readonly string[]; onSelect: (value: string) => void },
) {
  return (
    <OptionListPopover
      {...props}
      options={props.options.map((value) => ({ value, label: formatCount(Number(value)) }))}
    />
  );
}

export function NumberingStylePopover({
  title,
  options,
  onSelect,
  ...shell
}: OptionsProps<{ value: number; preview: string; ariaLabel?: string }> & { title: string }) {
  const content = (
    <>
      <PanelTitle>{title}</PanelTitle>
      <PanelGrid data-columns={3}>
        {options.map(({ value, preview, ariaLabel }) => (
          <StyleCell key={value} aria-label={ariaLabel} onClick={() => onSelect(value)}>
            {preview}
          </StyleCell>
        ))}
      </PanelGrid>
    </>
  );
  return <PopoverShell {...shell} content={content} />;
}

export function BulletStylePopover(
  props: OptionsProps<{ value: number; symbol: string }> & { title: string },
) {
  const options = props.options.map(({ value, symbol }) => ({ value, preview: symbol }));
  return <NumberingStylePopover {...props} options={options} />;
}
