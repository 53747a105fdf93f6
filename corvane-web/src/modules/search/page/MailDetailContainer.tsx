import { MailItemType } from 'corvane-interface';
import { useMemo } from 'react';
import { Detail } from '../mailViews.ts';

export function MailDetailContainer({
  sessionId,
  mailId,
  ...pane
}: {
  sessionId?: string;
  mailId?: string;
  highlightKeywords: readonly string[];
  onClose: () => void;
}) {
  const id = sessionId ?? mailId;
  const readTiming = useMemo(() => (id ? { startedAtMs: Date.now() } : undefined), [id]);
  const item = sessionId
    ? { type: MailItemType.session, locateMailId: mailId }
    : { type: MailItemType.mail };
  return <Detail {...pane} {...item} id={id} readTiming={readTiming} />;
}
