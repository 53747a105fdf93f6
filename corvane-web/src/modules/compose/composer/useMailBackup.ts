import { joinSubscriptions } from 'corvane-utils';
import { useEffect } from 'react';
import { useContentBackup } from '#web/hooks/index.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { describeContent } from './createAutoSaver.ts';

/** Keeps what the service doesn't have yet of a mail in writing on this computer. */
export function useMailBackup(composer: Composer, body: BodyLink): void {
  const { noteEdit } = useContentBackup({
    read() {
      const typedBody = body.peekEdited();
      if (typedBody === undefined && !composer.hasUnsavedChanges()) return undefined;
      // The composer also reports how far its uploads are.
      return [typedBody, ...describeContent(composer)] as const;
    },
    async write([typedBody]) {
      await composer.backUpAtOnce(typedBody);
      return composer.value.localDraftError === undefined;
    },
  });
  useEffect(
    () => joinSubscriptions(composer.onUpdate(noteEdit), body.onEdit(noteEdit)),
    [composer, body, noteEdit],
  );
}
