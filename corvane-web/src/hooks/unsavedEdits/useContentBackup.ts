import { useCallback, useRef } from 'react';
import { useTypingBackup } from './useTypingBackup.ts';

/**
 * Backs up what is being typed. `noteEdit` does it soon, `backUp` at once, and both do nothing while
 * the content is as it was last stored.
 */
export function useContentBackup<Content extends readonly unknown[]>({
  read,
  write,
}: {
  /** Returns the parts to store, which are compared one by one, or undefined if there is nothing. */
  read: () => Content | undefined;
  /** Resolves to whether the content is stored. */
  write: (content: Content) => Promise<boolean>;
}) {
  const latest = useRef<{ content: Content; writing: Promise<boolean> }>(undefined);

  async function backUp(): Promise<boolean> {
    const content = read();
    if (!content) return true;
    const known = latest.current;
    const isKnown = content.every((part, index) => part === known?.content[index]);
    const backup = known && isKnown ? known : { content, writing: write(content) };
    latest.current = backup;
    const isStored = await backup.writing;
    if (!isStored && latest.current === backup) latest.current = undefined;
    return isStored;
  }

  return {
    backUp,
    noteEdit: useTypingBackup(backUp),
    /** Call it when the backup has been removed. */
    forget: useCallback(() => {
      latest.current = undefined;
    }, []),
  };
}
