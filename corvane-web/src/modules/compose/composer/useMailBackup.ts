import { useEffect, useRef } from 'react';
import { useTypingBackup } from '#web/hooks/index.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { describeContent } from './createAutoSaver.ts';

/** Keeps what the service doesn't have yet of a mail in writing on this computer. */
export function useMailBackup(composer: Composer, body: BodyLink): void {
  const lastContent = useRef<unknown[]>([]);
  const noteEdit = useTypingBackup(async () => {
    const typedBody = body.peekEdited();
    if (typedBody === undefined && !composer.hasUnsavedChanges()) return;
    const content = [...describeContent(composer), typedBody];
    // The composer also reports how far its uploads are.
    if (content.every((part, index) => part === lastContent.current[index])) return;
    lastContent.current = content;
    await composer.backUpAtOnce(typedBody);
  });
  useEffect(() => {
    const subscriptions = [composer.onUpdate(noteEdit), body.onEdit(noteEdit)];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [composer, body, noteEdit]);
}
