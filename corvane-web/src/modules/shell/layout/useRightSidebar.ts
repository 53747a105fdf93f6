import { type ReactNode, useCallback, useState } from 'react';

/** The main view's right sidebar, which holds one content at a time. */
export function useRightSidebar() {
  const [sidebarHolder, setContent] = useState<ReactNode>();
  const open = useCallback(({ content }: { content?: ReactNode } = {}) => setContent(content), []);
  const close = useCallback(() => setContent(undefined), []);
  return { open, close, sidebarHolder };
}
