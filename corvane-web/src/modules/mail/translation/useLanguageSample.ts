import { plainTextLanguageSampler } from 'corvane-utils';
import { htmlLanguageSampler } from 'corvane-utils/dom';
import { useEffect, useState } from 'react';

/** Keeps the sampling off the first paint, and skips mails that the user only passes. */
const settleMs = 150;
const maxSampledLength = 100_000;

/** A text sample of the body for language detection; empty until the mail has stayed open. */
export function useLanguageSample(body: string, isHtml: boolean, isWanted: boolean): string {
  const [sampled, setSampled] = useState<{ body: string; sample: string }>();
  useEffect(() => {
    if (!isWanted) return;
    const sampler = isHtml ? htmlLanguageSampler : plainTextLanguageSampler;
    const timer = setTimeout(
      () => setSampled({ body, sample: sampler(body.slice(0, maxSampledLength)).trim() }),
      settleMs,
    );
    return () => clearTimeout(timer);
  }, [body, isHtml, isWanted]);
  return sampled?.body === body ? sampled.sample : '';
}
