import { useEffect, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { useComposerSubject } from '../composer/useComposerValue.ts';
import type { ComposePageModel } from './useComposePage.ts';

/** A new title renders the whole tab bar and is stored, which is too much for every key. */
const typingPauseMs = 300;

/** Names the current tab after the mail's subject. */
export function ComposeTabTitle({ page: { composer, mail, isMerge } }: { page: ComposePageModel }) {
  const { t } = useTranslation();
  const subject = useComposerSubject(composer).trim();
  const [title, setTitle] = useState({ subject, isReady: mail.isReady });
  if (title.isReady !== mail.isReady) setTitle({ subject, isReady: mail.isReady });

  useEffect(() => {
    const timer = setTimeout(() => setTitle((last) => ({ ...last, subject })), typingPauseMs);
    return () => clearTimeout(timer);
  }, [subject]);

  const defaultTitle = t(isMerge ? 'compose.mail.merge' : 'compose.page');
  useTabTitle({ iconType: 'compose', text: title.subject || defaultTitle });
  return null;
}
