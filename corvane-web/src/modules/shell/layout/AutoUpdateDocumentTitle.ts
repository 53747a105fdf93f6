/*
 * Keeps the document title in step with the user's email setting.
 */
import { useEffect } from 'react';
import { useUserSetting } from '#web/hooks/index.ts';

function getDocumentTitleHooks(documentTitleInHtml: string) {
  return {
    useDocumentTitle(): string {
      const email = useUserSetting('email');
      return [email, documentTitleInHtml].filter(Boolean).join(' – ');
    },
  };
}

/**
 * Read once while the module loads, before the effect first overwrites the title. Reading it later
 * would add the email to a title that already has it.
 */
const { useDocumentTitle } = getDocumentTitleHooks(document.title);

/** Names the window after the mailbox that it shows. */
export function AutoUpdateDocumentTitle() {
  const title = useDocumentTitle();
  useEffect(() => {
    document.title = title;
  }, [title]);
  return null;
}
