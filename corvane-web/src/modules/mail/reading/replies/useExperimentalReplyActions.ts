import { htmlToPlain, type MailDetail } from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
import { isTooComplexToRender } from 'corvane-utils';
import { parseInertHtml } from 'corvane-utils/dom';
import { useEffect, useState } from 'react';
import { classifyApprovalEmail } from './classifyApprovalEmail.ts';

export type QuickReplyResult =
  { unknown: true } | { unknown: false; sceneId: string; options: readonly string[] };

const approvalScene: QuickReplyResult = {
  unknown: false,
  sceneId: 'approval',
  options: ['同意', 'OK', '确认'],
};

const classifyDelayMs = 100;

function removeUnnecessaryElement(html: string): string {
  if (isTooComplexToRender(html)) return html;
  const { body } = parseInertHtml(html);
  for (const element of body.querySelectorAll('blockquote, style, script, link')) element.remove();
  return body.innerHTML;
}

/** Undefined until the mail has been classified, which waits for the body to render first. */
export function useExperimentalReplyActions({
  subject = '',
  body = '',
  html,
}: Pick<MailDetail, 'subject' | 'body' | 'html'>): QuickReplyResult | undefined {
  const [result, setResult] = useState<QuickReplyResult>();
  useEffect(() => {
    const timer = setTimeout(() => {
      const text = html ? htmlToPlain(removeUnnecessaryElement(body), htmlParser) : body;
      setResult(classifyApprovalEmail(subject, text) ? approvalScene : { unknown: true });
    }, classifyDelayMs);
    return () => clearTimeout(timer);
  }, [subject, body, html]);
  return result;
}
