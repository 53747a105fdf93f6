/*
 * Shows tooltips, popovers and dropdown menus on small triggers, grouped by kind. The sample data
 * sits at module level and is shared: one menu definition feeds both a real dropdown and a popover
 * styled like one, and one sentence serves as tooltip title and as text to be cut. Section reads
 * the theme first, because the panel style of that popover is computed from it. The last menu
 * holds an entry with a button of its own, which passes its click on through a ref.
 */
import { Menu } from 'antd';
import {
  CorVaneOverflowTooltipText,
  CorVaneTooltip,
  CorVaneTooltipTextWrapper,
  Dropdown,
  FollowMousePopover,
  IconButton,
  MoreIcon,
} from 'corvane-component';
import { type CSSProperties, useRef } from 'react';
import { styled, useTheme } from 'styled-components';
import {
  ClickInterceptContainer,
  type ClickInterceptContainerHandle,
  CorVaneButton,
  getDropdownPanelBodyStyle,
  Popover,
  WithoutArrowPopover,
} from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Popovers, menus and tooltips';

/**
 * The hover colour marks the row under the pointer, and each row is wrapped in its own
 * FollowMousePopover, so the popover text can be matched to its row.
 */
const Row = styled.div`
  width: 320px;
  max-width: 100%;
  padding: 8px 12px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const Card = styled.div`
  padding: 12px 16px;
`;

/**
 * The shape fits two uses: passed whole as the menu prop of Dropdown, and spread into the props of
 * Menu inside a popover. A field added here reaches both.
 */
const menu = {
  items: [
    { key: 'read', label: 'Mark as read' },
    { key: 'move', label: 'Move to folder' },
    { key: 'delete', label: 'Delete', danger: true },
  ],
};

/**
 * The width decides what the overflow specimens show: at 160 pixels the 47 characters of the
 * sentence do not fit on one line in ordinary text sizes, while the 17 of "Quarterly figures" are
 * far fewer. Widening it can make the two look alike.
 */
const narrow: CSSProperties = { width: 160 };

const sentence = 'The quarterly figures are ready for your review';

/**
 * Puts the question inside the entry itself. The inner button does not delete anything; it calls
 * click() on the handle of the surrounding container, so the confirmed click starts from there.
 * Before the container has mounted the ref is null, and the optional call does nothing.
 */
function ConfirmedDelete() {
  const interceptor = useRef<ClickInterceptContainerHandle>(null);
  return (
    <ClickInterceptContainer ref={interceptor}>
      Delete
      <CorVaneButton size="small" type="link" onClick={() => interceptor.current?.click()}>
        Really?
      </CorVaneButton>
    </ClickInterceptContainer>
  );
}

export function Section() {
  const theme = useTheme();
  // Outside a ThemeProvider the hook gives undefined, and getDropdownPanelBodyStyle needs a theme.
  // The check stands after the hook, since hooks must run in the same order on each render.
  if (!theme) return null;
  return (
    <>
      <Specimens title="Tooltips">
        <Specimen label="on a button">
          <CorVaneTooltip title="Saves the draft and closes it">
            <CorVaneButton>Save</CorVaneButton>
          </CorVaneTooltip>
        </Specimen>
        <Specimen label="on a disabled button">
          <CorVaneTooltip title="Nothing to print">
            <IconButton title="More" hasTooltip disabled icon={<MoreIcon size={20} />} />
          </CorVaneTooltip>
        </Specimen>
        <Specimen label="on text">
          <CorVaneTooltip title={sentence}>
            <CorVaneTooltipTextWrapper style={narrow}>{sentence}</CorVaneTooltipTextWrapper>
          </CorVaneTooltip>
        </Specimen>
        <Specimen label="only where the text is cut">
          <CorVaneOverflowTooltipText style={narrow}>{sentence}</CorVaneOverflowTooltipText>
          <CorVaneOverflowTooltipText style={narrow}>Quarterly figures</CorVaneOverflowTooltipText>
        </Specimen>
      </Specimens>
      <Specimens title="Popovers">
        <Specimen label="without an arrow">
          <WithoutArrowPopover
            trigger="click"
            placement="bottomLeft"
            content={<Card>Ada Moreau, Finance</Card>}
          >
            <CorVaneButton>Person</CorVaneButton>
          </WithoutArrowPopover>
        </Specimen>
        <Specimen label="like a dropdown">
          <Popover
            trigger="click"
            arrow={false}
            placement="rightTop"
            content={<Menu style={{ border: 0 }} {...menu} />}
            styles={{ container: getDropdownPanelBodyStyle(theme) }}
          >
            <CorVaneButton>Tags</CorVaneButton>
          </Popover>
        </Specimen>
        <Specimen label="along the mouse">
          {['Quarterly figures', 'Travel to Lisbon', 'Offer for the new office'].map((subject) => (
            <FollowMousePopover key={subject} content={`In short: ${subject.toLowerCase()}.`}>
              <Row>{subject}</Row>
            </FollowMousePopover>
          ))}
        </Specimen>
      </Specimens>
      <Specimens title="Menus">
        <Specimen label="on click">
          <Dropdown menu={menu} trigger={['click']}>
            <CorVaneButton>Actions</CorVaneButton>
          </Dropdown>
        </Specimen>
        <Specimen label="an entry that asks first and keeps the menu open">
          <Dropdown
            menu={{ items: [{ key: 'delete', label: <ConfirmedDelete /> }] }}
            trigger={['click']}
          >
            <CorVaneButton>Careful actions</CorVaneButton>
          </Dropdown>
        </Specimen>
      </Specimens>
    </>
  );
}
