/*
 * Provides the rows of the quick settings panel: a title with a radio group, a switch or a select.
 * The rows share one pattern: the stored value and onSave go into useSavedChoice, the control
 * shows the choice that comes back, and a change by the user goes to choose. The rows show no
 * errors themselves.
 */
import { Radio } from 'antd';
import { CorVaneTooltip, InfoIcon } from 'corvane-component';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { CorVaneRadio, CorVaneSwitch, Select } from '#web/components/index.ts';
import { useSavedChoice } from '#web/hooks/index.ts';

type RowProps<Value> = {
  title: string;
  value: Value;
  /**
   * The result may be of any type and isn't read here, so a caller that gets a failure as a
   * resolved value has to report it itself.
   */
  onSave: (value: Value) => Promise<unknown>;
  style?: CSSProperties;
};

type Item<Value> = { value: Value; label: string };

/**
 * The line is drawn only between neighbouring rows: three rows in sequence get two lines, and none
 * above the first.
 */
const Row = styled.div`
  display: grid;
  gap: 8px;
  padding: 12px 0;

  & + & {
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  small {
    display: block;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }

  img {
    display: block;
    max-width: 100%;
  }
`;

export function RadioSetting<Value extends string | number>({
  title,
  items,
  value,
  style,
  onSave,
}: RowProps<Value> & { items: readonly (Item<Value> & { desc?: string; img?: string })[] }) {
  // The group shows chosen, not value, so what is displayed follows the hook and not the prop
  // directly.
  const [chosen, choose] = useSavedChoice(value, onSave);
  return (
    <Row style={style}>
      {title}
      <Radio.Group
        aria-label={title}
        value={chosen}
        onChange={({ target }) => choose(target.value)}
      >
        {items.map(({ value, label, desc, img }) => (
          <CorVaneRadio key={value} value={value}>
            {label}
            {desc && (
              <CorVaneTooltip title={desc}>
                <InfoIcon size={14} style={{ marginLeft: 4 }} />
              </CorVaneTooltip>
            )}
            {img && <img src={img} alt={label} />}
          </CorVaneRadio>
        ))}
      </Radio.Group>
    </Row>
  );
}

/**
 * The caller's style is spread last, so it can replace the two-column grid that puts the switch at
 * the right.
 */
export function SwitchSetting({
  title,
  desc,
  value,
  style,
  onSave,
}: RowProps<boolean> & { desc?: string }) {
  const [isOn, choose] = useSavedChoice(value, onSave);
  return (
    <Row style={{ gridTemplateColumns: '1fr auto', alignItems: 'center', ...style }}>
      <span>
        {title}
        {desc && <small>{desc}</small>}
      </span>
      <CorVaneSwitch aria-label={title} checked={isOn} onChange={(next) => choose(next)} />
    </Row>
  );
}

export function SelectSetting<Value extends string | number>({
  title,
  items,
  value,
  style,
  onSave,
}: RowProps<Value> & { items: Item<Value>[] }) {
  const [chosen, choose] = useSavedChoice(value, onSave);
  return (
    <Row style={style}>
      {title}
      <Select
        aria-label={title}
        virtual={false}
        options={items}
        value={chosen}
        onChange={(next) => choose(next)}
      />
    </Row>
  );
}
