import { processHtmlNbsp } from 'corvane-utils';
import { useMemo } from 'react';
import type { MailBodyProps } from './bodyProps.ts';
import { useBodyLinkClickHandler } from './links/useBodyLinkClickHandler.ts';
import { PlainTextRenderer } from './PlainTextRenderer.tsx';
import { useDisplayableBody } from './useDisplayableBody.ts';
import { WebmailHtmlRenderer } from './WebmailHtmlRenderer.tsx';

/** The body of a mail, HTML or plain text, as high as its content. */
export function MailBody(props: MailBodyProps) {
  const { body, isHtml } = useDisplayableBody(props.body, props.isHtml);
  const html = useMemo(() => (isHtml ? processHtmlNbsp(body) : undefined), [body, isHtml]);
  const openLink = useBodyLinkClickHandler(props);
  if (html !== undefined) return <WebmailHtmlRenderer {...props} body={html} />;
  return (
    <PlainTextRenderer
      text={body}
      enableConvertEmailAndUriToLinks
      onLinkClick={openLink}
      disableBodySelection={props.disableBodySelection}
      onRendered={props.onRendered}
    />
  );
}
