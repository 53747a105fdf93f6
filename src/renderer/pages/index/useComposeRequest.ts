import { useEffect, useState } from 'react';
import type { ComposeMailParams } from '#common/bridge/app.ts';
import { norvo } from '../../norvo.ts';

/**
 * The new mail that an external link requests, and a function that dismisses it. It waits until
 * there is an account to write it with.
 */
export function useComposeRequest(
  hasAccount: boolean,
): [ComposeMailParams | undefined, () => void] {
  const [mail, setMail] = useState<ComposeMailParams>();

  useEffect(() => {
    return norvo.app.on('composeMail', (_event, requested) => {
      setMail(requested);
      void norvo.currentWindow.focus();
      void norvo.currentWindow.show();
    });
  }, []);

  useEffect(() => {
    if (hasAccount) void norvo.homepageLoad.ready();
  }, [hasAccount]);

  return [mail, () => setMail(undefined)];
}
