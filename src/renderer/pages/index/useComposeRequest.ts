import { useEffect, useState } from 'react';
import type { ComposeMailParams } from '../../../common/bridge/app.ts';
import { norvo } from '../../norvo.ts';

/** The new mail that a link outside the application asks for, and the way to be done with it. */
export function useComposeRequest(): [ComposeMailParams | undefined, () => void] {
  const [mail, setMail] = useState<ComposeMailParams>();

  useEffect(() => {
    const stop = norvo.app.on('composeMail', (_event, requested) => {
      setMail(requested);
      void norvo.currentWindow.focus();
      void norvo.currentWindow.show();
    });
    // What has waited for this page comes now.
    void norvo.homepageLoad.ready();
    return stop;
  }, []);

  return [mail, () => setMail(undefined)];
}
