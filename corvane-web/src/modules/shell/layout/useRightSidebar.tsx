import { type ReactNode, useCallback, useState } from 'react';
import { ErrorBoundary } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** The main view's right sidebar, which holds one content at a time. */
export function useRightSidebar() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const [content, setContent] = useState<ReactNode>();
  const open = useCallback(({ content }: { content?: ReactNode } = {}) => setContent(content), []);
  const close = useCallback(() => setContent(undefined), []);
  function handleFailure() {
    close();
    void message.error(t('misctext.loadFailed'));
  }
  // A failure here must not take the tabs away, with what is written in them.
  const sidebarHolder = content && (
    <ErrorBoundary fallback={() => null} onDidCatchError={handleFailure}>
      {content}
    </ErrorBoundary>
  );
  return { open, close, sidebarHolder };
}
