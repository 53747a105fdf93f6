/*
 * Joins the mention plugin to the hook that follows the typed text, and gives that hook its access
 * to the editor. Without an instance there is no host, so choosing people changes nothing.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useEffect, useMemo, useState } from 'react';
import { ChangeSource } from 'roosterjs-content-model-dom';
import type { EditorInstance } from '../types.ts';
import { createMentionPlugin } from './mentionPlugin.ts';
import { type MentionHost, useMention } from './useMention.ts';

export function useMentionPlugin(
  instance: EditorInstance | undefined,
  onMentionSelect?: (people: MailBoxDisplayItem[]) => void,
) {
  // The function is passed as an initializer, so later renders keep the same plugin.
  const [plugin] = useState(createMentionPlugin);
  const host = useMemo<MentionHost | undefined>(
    () =>
      instance && {
        root: instance.root,
        edit(change) {
          const { editor } = instance;
          // The snapshots on both sides let undo return to the text as typed.
          editor.takeSnapshot();
          change();
          editor.triggerEvent('contentChanged', { source: ChangeSource.InsertEntity });
          editor.takeSnapshot();
        },
      },
    [instance],
  );
  const { onAtDetected, ...mentions } = useMention(host, onMentionSelect);
  useEffect(() => plugin.setOnAtDetected(onAtDetected), [plugin, onAtDetected]);
  return { plugin, ...mentions };
}
