import { CorVaneButton, useRunningFn } from 'corvane-component';
import { type ReactNode, useEffect, useEffectEvent, useId } from 'react';
import { styled } from 'styled-components';
import { useUserAgent } from '#web/hooks/index.ts';

const Notice = styled.div`
  display: inline-grid;
  gap: 8px;
  max-width: 360px;
  vertical-align: top;
  text-align: start;
`;

const Buttons = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 8px;
`;

interface CornerNoticeProps {
  title: string;
  okText: string;
  cancelText: string;
  onOk: () => unknown;
  onCancel: () => void;
  children: ReactNode;
}

function NoticeContent({ title, okText, cancelText, onOk, onCancel, children }: CornerNoticeProps) {
  const [isRunning, accept] = useRunningFn(async () => onOk());
  return (
    <Notice>
      <strong>{title}</strong>
      <span>{children}</span>
      <Buttons>
        <CorVaneButton size="small" type="primary" loading={isRunning} onClick={() => accept()}>
          {okText}
        </CorVaneButton>
        <CorVaneButton size="small" onClick={onCancel}>
          {cancelText}
        </CorVaneButton>
      </Buttons>
    </Notice>
  );
}

/**
 * A question that comes by itself. Unlike a dialog, it leaves the focus and the keys to what the user
 * is doing.
 */
export function CornerNotice(props: CornerNoticeProps): undefined {
  const { message } = useUserAgent();
  const key = useId();
  const show = useEffectEvent(() =>
    message.warning({ key, duration: 0, content: <NoticeContent {...props} /> }),
  );
  useEffect(() => {
    void show();
    return () => message.destroy(key);
  }, [key, message]);
}
