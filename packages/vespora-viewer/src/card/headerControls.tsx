/*
 * Provides the icon buttons of the card's header, either with a tooltip alone or with a list of
 * entries that opens below. The list control wraps the plain one and holds the open state itself,
 * because mouse and keyboard open it in different ways.
 */
import { Popover, type PopoverProps, type TooltipProps } from 'antd';
import { CorVaneTooltip, focusRingCss, IconButton, resetNativeButtonCss } from 'corvane-component';
import { type MouseEvent, useState } from 'react';
import { styled } from 'styled-components';
import { type IconKind, KitIcon } from '../KitIcon.tsx';

interface TooltipIconProps {
  tips: string;
  iconName: IconKind;
  placement?: TooltipProps['placement'];
  width?: number;
  onClick?(): void;
}

export function TooltipIcon(props: TooltipIconProps) {
  const { tips, iconName, placement = 'top', width = 14, onClick } = props;
  return (
    <CorVaneTooltip title={tips} placement={placement} mouseLeaveDelay={0}>
      <IconButton
        hasTooltip
        size={28}
        title={tips}
        icon={<KitIcon kind={iconName} width={width} />}
        onClick={onClick}
      />
    </CorVaneTooltip>
  );
}

/**
 * The entry's key is handed back to `onClick`, so several entries can share one handler.
 */
export interface SubMenuEntry<Key extends string> {
  text: string;
  key: Key;
  onClick(click: MouseEvent, key: Key): void;
}

interface SubMenuWithIconProps<Key extends string> {
  subMenus: readonly SubMenuEntry<Key>[];
  iconName: IconKind;
  toolTips: string;
  /** A class for each part of the control. */
  prefixCls?: string;
  trigger?: PopoverProps['trigger'];
  width?: number;
  tooltipPlacement?: TooltipProps['placement'];
}

const Entry = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: block;
  width: 100%;
  padding: 4px 8px;
  border-radius: var(--dt-radius-tertiary);
  white-space: nowrap;

  &:hover {
    background: var(--dt-color-overlay-hover);
  }
`;

const Trigger = styled.span`
  display: inline-flex;
`;

/** An icon that opens a list of entries below it. */
export function SubMenuWithIcon<Key extends string>(props: SubMenuWithIconProps<Key>) {
  const { subMenus, prefixCls, trigger = 'hover' } = props;
  const [isOpen, setIsOpen] = useState(false);
  // Remembers how the list was opened, as only an opening by keyboard should move the focus into
  // it.
  const [openedByKey, setOpenedByKey] = useState(false);

  // Enter or Space on the inner button makes a click whose `detail` is 0. A mouse click counts
  // from 1 and returns early, which leaves the opening to the popover's own trigger.
  function handleTriggerClick(click: MouseEvent) {
    click.stopPropagation();
    // The keyboard can't hover.
    if (click.detail !== 0) return;
    setOpenedByKey(true);
    setIsOpen(true);
  }

  // `autoFocus` takes effect only when an element mounts. It works at every opening because
  // `destroyOnHidden` removes the entries when the list closes.
  const entries = subMenus.map(({ text, key, onClick }, index) => (
    <Entry
      key={key}
      type="button"
      className={prefixCls}
      autoFocus={openedByKey && index === 0}
      onClick={(click) => {
        click.stopPropagation();
        // The popover is controlled through `open`, so a click on an entry has to close it here.
        setIsOpen(false);
        onClick(click, key);
      }}
    >
      {text}
    </Entry>
  ));

  return (
    <Popover
      destroyOnHidden
      arrow={false}
      placement="bottom"
      rootClassName={prefixCls}
      trigger={trigger}
      content={entries}
      open={isOpen}
      onOpenChange={(open) => {
        // What the popover reports comes from its own trigger, so the keyboard flag is dropped and
        // a later hover doesn't take the focus.
        setOpenedByKey(false);
        setIsOpen(open);
      }}
    >
      <Trigger className={prefixCls} onClick={handleTriggerClick}>
        <TooltipIcon
          tips={props.toolTips}
          iconName={props.iconName}
          width={props.width}
          placement={props.tooltipPlacement}
        />
      </Trigger>
    </Popover>
  );
}
