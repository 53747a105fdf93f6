import { MessageContentWithAction } from 'corvane-component';
import { whenRead } from 'corvane-utils/dom';
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { keyframes, styled } from 'styled-components';

const appear = keyframes`
  from {
    opacity: 0;
  }
`;

/** A failure that happens again shows in the same toast, which wouldn't change otherwise. */
const Content = styled.span`
  animation: ${appear} 400ms;
`;

/** The content of a toast that closes once the user has had the time to read it, or has closed it. */
export function ToastUntilRead({
  onClose,
  children,
}: {
  onClose: () => void;
  children: ReactNode;
}) {
  const content = useRef<HTMLSpanElement>(null);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const toast = content.current?.closest<HTMLElement>('[role="alert"]');
    return toast ? whenRead(toast, () => close()) : undefined;
  }, []);
  return (
    <Content ref={content}>
      <MessageContentWithAction
        style={{ display: 'flex', alignItems: 'baseline' }}
        content={<span>{children}</span>}
        onClose={onClose}
      />
    </Content>
  );
}
