import { isTooComplexToRender } from 'corvane-utils';
import { htmlToFallbackText } from 'corvane-utils/dom';
import { useContext, useInsertionEffect, useMemo } from 'react';
import { PaneBodiesContext } from '../shared/paneBodies.ts';

/** Turns HTML that would freeze the page into plain text. Parse only what this returns. */
export function useDisplayableBody(body: string, isHtml: boolean) {
  const displayable = useMemo(
    () =>
      isHtml && isTooComplexToRender(body)
        ? { body: htmlToFallbackText(body), isHtml: false }
        : { body, isHtml },
    [body, isHtml],
  );
  // These effects run before the layout effect that renders the body, from which there may be no
  // return.
  const html = displayable.isHtml ? displayable.body : undefined;
  const { add } = useContext(PaneBodiesContext);
  useInsertionEffect(() => (html === undefined ? undefined : add(html)), [html, add]);
  return displayable;
}
