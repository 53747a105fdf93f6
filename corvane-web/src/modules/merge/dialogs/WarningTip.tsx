/*
 * Puts warnings behind a small icon button with a popover, and offers the message list for use by
 * itself.
 */
import {
  focusRingCss,
  InformationThereLOutlinedIcon,
  resetNativeButtonCss,
} from 'corvane-component';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { Popover } from '#web/components/index.ts';

/**
 * Without an explicit type, a button inside a form would submit it.
 */
const Marker = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  color: ${({ theme }) => theme.colorError};
  vertical-align: middle;
`;

/**
 * A single message is returned as plain text. Repeats are dropped, which also keeps the keys
 * unique: `a`, `b`, `a` gives two items.
 */
export function MessageList({ messages }: { messages: readonly string[] }) {
  if (messages.length === 1) return messages[0];
  return (
    <ul style={{ margin: 0, paddingInlineStart: 16 }}>
      {[...new Set(messages)].map((message) => (
        <li key={message}>{message}</li>
      ))}
    </ul>
  );
}

/**
 * The label joins all messages, so a screen reader gets them from the button itself without
 * relying on the popover.
 */
export function WarningTip(props: { messages: readonly string[]; style?: CSSProperties }) {
  return (
    <Popover
      placement="bottom"
      trigger={['hover', 'focus']}
      content={<MessageList messages={props.messages} />}
    >
      <Marker aria-label={props.messages.join(' ')} style={props.style}>
        <InformationThereLOutlinedIcon size={16} />
      </Marker>
    </Popover>
  );
}
