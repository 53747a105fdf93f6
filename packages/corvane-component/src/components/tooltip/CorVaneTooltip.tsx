import { Tooltip, type TooltipProps } from 'antd';
import type { TooltipRef } from 'antd/es/tooltip';
import { useRef, useState } from 'react';
import { isJustPressed } from '../popover/holdSecondClick.ts';

export type CorVaneTooltipProps = TooltipProps;

const DefaultTrigger: TooltipProps['trigger'] = ['hover', 'focus'];

/**
 * In seconds. Without a delay antd's trigger calls `flushSync` inside the focus event, which React
 * refuses when an effect moved the focus, as that of an opening dialog does.
 */
const FocusDelays = { focusDelay: 0.001, blurDelay: 0.001 };

/** The library would hold a tooltip open under the pointer, which is on its way to what it covers. */
const ClickThrough: TooltipProps['styles'] = { root: { pointerEvents: 'none' } };

const disabled = ':is(:disabled, [aria-disabled="true"])';

/**
 * Above the dialog that a press has opened, a tooltip would take the Escape that is meant for it. That of a
 * disabled button tells why nothing opens.
 */
const isBehindPress = (anchor: HTMLElement | null | undefined) =>
  anchor?.matches(`${disabled}, :has(${disabled})`) === false && isJustPressed(anchor);

/** Shows a short text beside its one anchor element while the pointer or the focus is there. */
export function CorVaneTooltip({ title, open, onOpenChange, ...others }: CorVaneTooltipProps) {
  const tooltip = useRef<TooltipRef>(null);
  const [isOpen, setIsOpen] = useState(false);
  /** The anchor's name, which screen readers have just read. */
  const [name, setName] = useState<string | null>();

  const changeOpen = (next: boolean) => {
    // A dialog that closes restores the focus to its button, which should not open the tooltip.
    const anchor = tooltip.current?.nativeElement;
    if (next && !anchor?.matches(':hover, :focus-visible, :has(:focus-visible)')) return;
    if (next && isBehindPress(anchor)) return;
    setIsOpen(next);
    setName(anchor?.ariaLabel ?? anchor?.textContent);
    onOpenChange?.(next);
  };

  return (
    <Tooltip
      trigger={DefaultTrigger}
      {...FocusDelays}
      styles={ClickThrough}
      {...others}
      ref={tooltip}
      title={typeof title === 'string' && title === name ? <span aria-hidden>{title}</span> : title}
      open={Boolean(title) && (open ?? isOpen)}
      onOpenChange={changeOpen}
    />
  );
}
