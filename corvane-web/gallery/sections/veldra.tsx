import { useState } from 'react';
import styled, { useTheme } from 'styled-components';
import {
  alginArrow,
  Button,
  Checkbox,
  CheckboxFillNormal,
  CircleLoadingBetaNormal,
  Dropdown,
  type IconProps,
  Modal,
  ReportFillNormal,
  RoundcloseThickNormal,
  TemplateCloseNormal,
  Tooltip,
  theme,
  useClickOuterRef,
  useClickPreventionOnDoubleClick,
  VeldraProvider,
  WarnFillNormal,
} from 'veldra';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Older design kit';

const Card = styled.div`
  position: relative;
  padding: 4px;
  border: 1px solid ${theme.line};
  border-radius: 8px;
  color: ${theme.text};
  background: ${theme.background};
  box-shadow: 0 4px 16px rgba(0, 0, 0, 0.12);

  div {
    padding: 6px 12px;
    border-radius: 4px;
  }

  div:hover {
    background: ${theme.hoverFill};
  }
`;

const Area = styled.div`
  display: grid;
  place-items: center;
  width: 200px;
  height: 64px;
  border: 1px dashed ${theme.secondaryText};
  border-radius: 8px;
`;

const Row = styled.div`
  display: flex;
  gap: 16px;
  color: ${theme.text};
  font-size: 24px;
`;

const Arrow = styled.span`
  position: absolute;
  top: -5px;
  left: 12px;
  width: 8px;
  height: 8px;
  border: inherit;
  border-width: 1px 0 0 1px;
  background: inherit;
  rotate: 45deg;
`;

const overlay = (
  <Card>
    {['Berth 12', 'Berth 14', 'Anchorage'].map((place) => (
      <div key={place}>{place}</div>
    ))}
  </Card>
);

const icons = {
  CircleLoadingBetaNormal,
  TemplateCloseNormal,
  ReportFillNormal,
  CheckboxFillNormal,
  RoundcloseThickNormal,
  WarnFillNormal,
};

const iconStates: Record<string, Partial<IconProps>> = {
  spin: { spin: true },
  'rotate 45': { rotate: 45 },
  'with a title': { title: 'Loads the list again' },
};

const buttonStates = {
  bordered: {},
  active: { className: 'active' },
  'without border': { bordered: false },
  disabled: { disabled: true },
  primary: { kind: 'primary' },
} as const;

const checkboxStates = {
  unchecked: {},
  checked: { checked: true },
  indeterminate: { indeterminate: true },
  'checked, disabled': { checked: true, disabled: true },
  'indeterminate, disabled': { indeterminate: true, disabled: true },
};

function OutsidePress() {
  const [count, setCount] = useState(0);
  const ref = useClickOuterRef(() => setCount((last) => last + 1));
  return (
    <Area
      ref={(element) => {
        ref.current = element;
      }}
    >
      {count} presses outside
    </Area>
  );
}

function ClickTiming() {
  const [last, setLast] = useState('Click or double-click');
  const [onClick, onDoubleClick] = useClickPreventionOnDoubleClick(
    () => setLast('Clicked'),
    () => setLast('Double-clicked'),
  );
  return (
    <Button onClick={onClick} onDoubleClick={onDoubleClick}>
      {last}
    </Button>
  );
}

function ShiftedPopover() {
  const [isVisible, setIsVisible] = useState(false);
  const [arrowX] = alginArrow(-40, 0);
  return (
    <Dropdown
      trigger="click"
      visible={isVisible}
      onVisibleChange={setIsVisible}
      offsetX={-40}
      offsetY={6}
      overlay={
        <Card>
          <Arrow style={{ translate: `${-arrowX}px 0` }} />
          <div>Shifted to the left</div>
        </Card>
      }
    >
      <Button>Open</Button>
    </Dropdown>
  );
}

const wait = () => new Promise((resolve) => setTimeout(resolve, 800));

const dialogs = {
  confirm: () =>
    Modal.confirm({
      title: 'Release berth 12?',
      content: 'The Marguerite leaves on Friday. Other ships can take the berth then.',
      onOk: wait,
    }),
  info: () => Modal.info({ title: 'Low water', content: 'Until 16:40, for deep hulls only.' }),
  success: () => Modal.success({ title: 'Berth released' }),
  error: () => Modal.error({ title: 'Not released', content: 'The harbour office is closed.' }),
  warning: () => Modal.warning({ title: 'Storm from the west', content: 'Double the lines.' }),
};

export function Section() {
  const mode = useTheme().colorScheme === 'dark' ? 'dark' : 'light';
  return (
    <VeldraProvider mode={mode} locale="en-US">
      <Specimens title="Popups">
        <Specimen label="Dropdown on hover">
          <Dropdown overlay={overlay}>
            <Button>Berths</Button>
          </Dropdown>
        </Specimen>
        <Specimen label="Dropdown on a right click">
          <Dropdown trigger="contextMenu" overlay={overlay}>
            <Area>Right-click here</Area>
          </Dropdown>
        </Specimen>
        <Specimen label="a shift that the arrow follows">
          <ShiftedPopover />
        </Specimen>
        <Specimen label="Tooltips share one layer">
          <Row>
            <Tooltip title="Arrivals">
              <ReportFillNormal />
            </Tooltip>
            <Tooltip title="Departures, with the pilots and tugs that they need">
              <CheckboxFillNormal />
            </Tooltip>
            <Tooltip title="Closed" placement="bottom">
              <RoundcloseThickNormal />
            </Tooltip>
          </Row>
        </Specimen>
        <Specimen label="useClickOuterRef">
          <OutsidePress />
        </Specimen>
      </Specimens>
      <Specimens title="Dialogs">
        {Object.entries(dialogs).map(([name, open]) => (
          <Specimen key={name} label={`Modal.${name}`}>
            <Button onClick={open}>Open</Button>
          </Specimen>
        ))}
      </Specimens>
      <Specimens title="Icons">
        {Object.entries(icons).map(([name, Icon]) => (
          <Specimen key={name} label={name}>
            <Row>
              {/* The cross has a colour of its own. */}
              <Icon {...(mode === 'dark' && { pathColors: ['currentColor'] })} />
            </Row>
          </Specimen>
        ))}
        {Object.entries(iconStates).map(([label, props]) => (
          <Specimen key={label} label={label}>
            <Row>
              <CircleLoadingBetaNormal {...props} />
            </Row>
          </Specimen>
        ))}
      </Specimens>
      <Specimens title="Controls">
        {Object.entries(buttonStates).map(([label, props]) => (
          <Specimen key={label} label={label}>
            <Button {...props}>Moor</Button>
          </Specimen>
        ))}
        <Specimen label="only an icon">
          <Button onlyIcon bordered={false} aria-label="Report">
            <ReportFillNormal aria-hidden />
          </Button>
        </Specimen>
        {Object.entries(checkboxStates).map(([label, props]) => (
          <Specimen key={label} label={label}>
            <Checkbox {...props}>Pilot</Checkbox>
          </Specimen>
        ))}
        <Specimen label="a double-click isn't two clicks">
          <ClickTiming />
        </Specimen>
      </Specimens>
    </VeldraProvider>
  );
}
