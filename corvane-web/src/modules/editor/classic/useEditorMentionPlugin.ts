/*
 * Links the mention feature to the classic editor: the plug-in reports an at sign, the shared hook
 * works on the session's body.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useMemo, useState } from 'react';
import { type MentionHost, useMention } from '../mentions/useMention.ts';
import type { ClassicSession } from './createClassicSession.ts';
import { createMentionPlugin } from './MentionPlugin.ts';

export function useEditorMentionPlugin(
  session: ClassicSession | undefined,
  onMentionSelect?: (people: MailBoxDisplayItem[]) => void,
) {
  const host = useMemo<MentionHost | undefined>(
    () => session && { root: session.editor.getBody(), edit: session.edit },
    [session],
  );
  const { onAtDetected, ...mentions } = useMention(host, onMentionSelect);
  // The initializer runs once, so the plug-in keeps the onAtDetected of the first render.
  const [plugin] = useState(() => createMentionPlugin(onAtDetected));
  return { plugin, ...mentions };
}
