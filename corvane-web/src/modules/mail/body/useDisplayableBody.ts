import { isTooComplexToRender } from 'corvane-utils';
import { htmlToFallbackText } from 'mail-html-renderer';
import { useMemo } from 'react';

/** Turns HTML that would freeze the page into plain text. Parse only what this returns. */
export function useDisplayableBody(body: string, isHtml: boolean) {
  return useMemo(
    () =>
      isHtml && isTooComplexToRender(body)
        ? { body: htmlToFallbackText(body), isHtml: false }
        : { body, isHtml },
    [body, isHtml],
  );
}
