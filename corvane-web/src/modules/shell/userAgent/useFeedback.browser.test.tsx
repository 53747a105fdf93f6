import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { useFeedback } from './useFeedback.tsx';

it('closes a toast that is shown again while it fades out', async () => {
  let message: ReturnType<typeof useFeedback>['feedback']['message'] | undefined;
  function Host() {
    const { feedback, holders } = useFeedback();
    message = feedback.message;
    return holders;
  }
  await render(<Host />);
  const toast = { content: 'Moved', key: 'move', duration: 0.1 };
  const showAgain = new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('.ant-message-notice[class*="leave"]')) return;
      observer.disconnect();
      void message?.success(toast);
      resolve();
    });
    observer.observe(document.body, { subtree: true, attributeFilter: ['class'] });
  });
  void message?.success(toast);
  await showAgain;
  await expect.poll(() => document.querySelectorAll('.ant-message-notice')).toHaveLength(0);
});
