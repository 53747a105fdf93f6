import { useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import {
  type BodyToTransform,
  getBodyTransformedAhead,
  isTransformed,
  type TransformedBody,
  transformBody,
} from '../../shared/transformedBodies.ts';

/** Lets extensions rewrite a body. Use `body` only while `isReady`. */
export function useExtensionContentWatermark(input: Partial<BodyToTransform>) {
  const { body, mailId, transformMailBody } = input;
  const [ahead] = useState(() => getBodyTransformedAhead(input));
  const [completed, setCompleted] = useState<TransformedBody>();
  // Most mails need no change, and their body is then painted in the same frame as their header.
  useLayoutEffect(() => {
    if (!body || !mailId || !transformMailBody) return;
    const current = { body, mailId, transformMailBody };
    if (isTransformed(ahead, current)) return;
    let isStale = false;
    void transformBody(current).then((transformed) => {
      if (!isStale) flushSync(() => setCompleted(transformed));
    });
    return () => {
      isStale = true;
      setCompleted(undefined);
    };
  }, [ahead, body, mailId, transformMailBody]);

  if (!body || !mailId || !transformMailBody) return { body, isReady: true };
  const transformed = [ahead, completed].find((each) => isTransformed(each, input));
  return { body: transformed?.result, isReady: transformed !== undefined };
}
