import type { ComposeMailData } from 'corvane-core-sdk';
import type { Composer } from '../tabs/composeWindows.ts';

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * Call it once a template has replaced the fields. Returns the function for undo and redo, which switches
 * between both, except for the fields that the user has changed since.
 */
export function createFieldSwitch(composer: Composer, replaced: ComposeMailData): () => void {
  let [shown, hidden] = [composer.value.mailData, replaced];
  return () => {
    const current = composer.value.mailData;
    function restore<Name extends keyof ComposeMailData>(
      name: Name,
      set: (value: ComposeMailData[Name]) => void,
    ) {
      const isOurs = isSame(current[name], shown[name]);
      if (isOurs && !isSame(shown[name], hidden[name])) set(hidden[name]);
    }
    restore('separatedSend', (isSeparated) => composer.setSeparatedSend(isSeparated));
    restore('toRecipients', (recipients) => composer.setTo(recipients));
    restore('ccRecipients', (recipients) => composer.setCc(recipients));
    restore('bccRecipients', (recipients) => composer.setBcc(recipients));
    restore('subject', (subject) => composer.setSubject(subject));
    [shown, hidden] = [hidden, shown];
  };
}
