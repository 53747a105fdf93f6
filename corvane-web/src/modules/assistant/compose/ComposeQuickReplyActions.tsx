import { resetNativeButtonCss } from 'corvane-component';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { autoLogTarget } from '#web/service/tracking/index.ts';

const Group = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 8px;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 14px;
`;

/** The placeholder that holds it is hidden from the keyboard, which can simply write the text. */
const Button = styled.button.attrs({ type: 'button', tabIndex: -1 })`
  ${resetNativeButtonCss}
  display: inline-flex;
  flex: none;
  align-items: center;
  height: 24px;
  padding: 0 8px;
  border-radius: 4px;
  background: ${({ theme }) => theme.colorOverlayHover};

  &:hover {
    background: color-mix(in srgb, ${({ theme }) => theme.colorLinkPrimary} 16%, transparent);
  }

  &:active {
    background: color-mix(in srgb, ${({ theme }) => theme.colorLinkPrimary} 24%, transparent);
  }
`;

/** Ready answers to a mail of a known kind. */
export function ComposeQuickReplyActions({
  onReply,
  sceneId,
  options,
  containerStyle,
}: {
  onReply: (text: string) => void;
  sceneId: string;
  options: readonly string[];
  containerStyle?: CSSProperties;
}) {
  const tracked = { itemKey: 'compose-quick-reply-button', c1: sceneId };
  return (
    <Group style={containerStyle} {...autoLogTarget({ ...tracked, exp: true, clk: false })}>
      {options.map((text) => (
        <Button
          key={text}
          onClick={() => onReply(text)}
          {...autoLogTarget({ ...tracked, c2: text })}
        >
          {text}
        </Button>
      ))}
    </Group>
  );
}
