import { useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FeatureSet } from '#web/hooks/index.ts';

interface TransformInput {
  body?: string;
  mailId?: string;
  transformMailBody?: FeatureSet['transformMailBody'];
}

/** Lets extensions rewrite a body. Use `body` only while `isReady`. */
export function useExtensionContentWatermark({ body, mailId, transformMailBody }: TransformInput) {
  const [completed, setCompleted] = useState<TransformInput & { result: string }>();
  // Most mails need no change, and their body is then painted in the same frame as their header.
  useLayoutEffect(() => {
    if (!body || !mailId || !transformMailBody) return;
    let isStale = false;
    void transformMailBody({ mailId, body }).then((response) => {
      const result = (response.isOk() ? response.value : undefined) ?? body;
      if (!isStale) flushSync(() => setCompleted({ body, mailId, transformMailBody, result }));
    });
    return () => {
      isStale = true;
      setCompleted(undefined);
    };
  }, [body, mailId, transformMailBody]);

  if (!body || !mailId || !transformMailBody) return { body, isReady: true };
  const isReady =
    completed?.body === body &&
    completed.mailId === mailId &&
    completed.transformMailBody === transformMailBody;
  return { body: isReady ? completed.result : undefined, isReady };
}
