import { useEffect, useState } from 'react';
import type { FeatureSet } from '#web/hooks/index.ts';

interface TransformInput {
  body?: string;
  mailId?: string;
  transformMailBody?: FeatureSet['transformMailBody'];
}

/** Lets extensions rewrite a body. Use `body` only while `isReady`. */
export function useExtensionContentWatermark({ body, mailId, transformMailBody }: TransformInput) {
  const [completed, setCompleted] = useState<TransformInput & { result: string }>();
  useEffect(() => {
    if (!body || !mailId || !transformMailBody) return;
    let isStale = false;
    void transformMailBody({ mailId, body }).then((response) => {
      const result = (response.isOk() ? response.value : undefined) ?? body;
      if (!isStale) setCompleted({ body, mailId, transformMailBody, result });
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
