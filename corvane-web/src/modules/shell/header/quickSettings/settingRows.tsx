import { Radio } from 'antd';
import { CorVaneTooltip, InfoIcon } from 'corvane-component';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { CorVaneRadio, CorVaneSwitch, Select } from '#web/components/index.ts';

type RowProps<Value> = {
  title: string;
  value: Value;
  onChange: (value: Value) => void;
  style?: CSSProperties;
};

type Item<Value> = { value: Value; label: string };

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
  onChange,
}: RowProps<Value> & { items: readonly (Item<Value> & { desc?: string; img?: string })[] }) {
  return (
    <Row style={style}>
      {title}
      <Radio.Group
        aria-label={title}
        value={value}
        onChange={({ target }) => onChange(target.value)}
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

export function SwitchSetting({
  title,
  desc,
  value,
  style,
  onChange,
}: RowProps<boolean> & { desc?: string }) {
  return (
    <Row style={{ gridTemplateColumns: '1fr auto', alignItems: 'center', ...style }}>
      <span>
        {title}
        {desc && <small>{desc}</small>}
      </span>
      <CorVaneSwitch aria-label={title} checked={value} onChange={(isOn) => onChange(isOn)} />
    </Row>
  );
}

export function SelectSetting<Value extends string | number>({
  title,
  items,
  value,
  style,
  onChange,
}: RowProps<Value> & { items: Item<Value>[] }) {
  return (
    <Row style={style}>
      {title}
      <Select
        aria-label={title}
        virtual={false}
        options={items}
        value={value}
        onChange={(chosen) => onChange(chosen)}
      />
    </Row>
  );
}
