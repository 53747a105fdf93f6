import { useLayoutEffect, useRef } from 'react';
import { useFrameFocus } from '#web/hooks/index.ts';

const options = { preventScroll: true, focusVisible: false };

/** Leads the focus of a mail's own tab or window to the element around the mail, where screen readers read its subject. */
export function useMailFocus(isReady = false) {
  const mail = useRef<HTMLElement>(null);
  useFrameFocus(mail, () => isReady && mail.current?.focus(options));
  useLayoutEffect(() => {
    if (isReady && document.activeElement?.contains(mail.current)) mail.current?.focus(options);
  }, [isReady]);
  return mail;
}
