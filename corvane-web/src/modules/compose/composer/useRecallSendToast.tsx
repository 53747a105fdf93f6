import { MessageContentWithAction } from 'corvane-component';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const tickMs = 1000;

/** The countdown isn't tied to the caller: it goes on after the compose window has closed. */
export function useRecallSendToast() {
  const { t } = useTranslation();
  const { message } = useUserAgent();

  function showRecallToast({
    onRecall,
    recallDeadlineTimestamp,
  }: {
    onRecall: () => void;
    recallDeadlineTimestamp: number;
  }): void {
    const key = `recall-send-${Date.now()}`;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isClosed = false;
    // The computer's clock may be set back meanwhile.
    const end = performance.now() + recallDeadlineTimestamp - Date.now();

    function close() {
      isClosed = true;
      clearTimeout(timer);
      message.destroy(key);
    }

    function recall() {
      // The toast can still be clicked while it fades out.
      if (isClosed) return;
      close();
      onRecall();
    }

    function tick() {
      const leftMs = Math.min(recallDeadlineTimestamp - Date.now(), end - performance.now());
      if (leftMs <= 0) return close();
      const content = (
        <MessageContentWithAction
          style={{ fontVariantNumeric: 'tabular-nums' }}
          content={t('compose.recall.countdown', { seconds: Math.ceil(leftMs / 1000) })}
          action={{ title: t('compose.recall.button'), onClick: recall }}
          onClose={close}
        />
      );
      void message.success({ key, duration: 0, content });
      timer = setTimeout(tick, tickMs);
    }
    tick();
  }

  return { showRecallToast };
}
