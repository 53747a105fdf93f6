import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useContentBackup, useCoreSDK, useFormBackups } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';

interface KeptPrompt {
  /** What the next panel for the same thing finds it by, the surest first. */
  keys: readonly string[];
  text: string;
}

/** All prompts of an account have one backup. */
const backupId = 'assistant:prompts';
/** Those that nobody returns to must not pile up. */
const maxCount = 20;

/** What a user has typed for the assistant and not used yet. */
class KeptPrompts {
  /** Of panels that have closed. */
  closed: KeptPrompt[] = [];
  readonly open = new Set<() => KeptPrompt>();
  isLoaded = false;
  readonly loading: Promise<void>;

  constructor(loading: Promise<KeptPrompt[] | undefined>) {
    this.loading = loading.then((earlier = []) => {
      this.closed.unshift(...earlier);
      this.isLoaded = true;
    });
  }

  take(keys: readonly string[]): string {
    const found = keys
      .map((key) => this.closed.findLast((prompt) => prompt.keys.includes(key)))
      .find(Boolean);
    this.closed = this.closed.filter((prompt) => prompt !== found);
    return found?.text ?? '';
  }

  list(): KeptPrompt[] {
    const open = [...this.open].map((read) => read());
    const needed = open.filter(({ keys, text }) => text !== '' && keys.length > 0);
    return [...this.closed, ...needed].slice(-maxCount);
  }
}

const promptsOfAccounts = new WeakMap<object, KeptPrompts>();

/**
 * Holds what is typed in one panel of the assistant. If that closes or the application ends, the next
 * one with one of its keys finds it again. `getKeys` returns none once the text isn't wanted any more.
 */
export function useKeptPrompt(getKeys: () => readonly string[]) {
  const { deps } = useCoreSDK();
  const { read, remove } = useFormBackups();
  const [prompts] = useState(() => {
    const known = promptsOfAccounts.get(deps) ?? new KeptPrompts(read<KeptPrompt[]>(backupId));
    promptsOfAccounts.set(deps, known);
    return known;
  });
  const [isLoaded, setIsLoaded] = useState(prompts.isLoaded);
  const text = useRef('');
  const hasTyped = useRef(false);
  const readKeys = useStableCallback(getKeys);
  const { backUp, noteEdit } = useContentBackup({
    read: () => [JSON.stringify(prompts.list())] as const,
    async write() {
      // It replaces those of the last run, too.
      await prompts.loading;
      const kept = prompts.list();
      if (kept.length === 0) {
        await remove(backupId);
        return true;
      }
      const storage = await deps.getFormBackupStorage();
      const item = { id: backupId, form: JSON.stringify(kept), localFiles: [] };
      return (await storage.set({ ...item, savedTime: Date.now() })).isOk();
    },
  });
  const backUpLatest = useStableCallback(backUp);

  // Before a closing tab ends what the keys are read from.
  useLayoutEffect(() => {
    const getPrompt = () => ({ keys: readKeys(), text: text.current });
    text.current = prompts.take(readKeys());
    prompts.open.add(getPrompt);
    return () => {
      prompts.open.delete(getPrompt);
      const last = getPrompt();
      if (last.text && last.keys.length > 0) prompts.closed.push(last);
      if (last.text || hasTyped.current) void backUpLatest();
    };
  }, [prompts, readKeys, backUpLatest]);
  useEffect(() => {
    if (isLoaded) return;
    let isMounted = true;
    void prompts.loading.then(() => {
      if (!isMounted) return;
      text.current ||= prompts.take(readKeys());
      setIsLoaded(true);
    });
    return () => {
      isMounted = false;
    };
  }, [isLoaded, prompts, readKeys]);

  const prompt = useMemo(
    () => ({
      read: () => text.current,
      write(typed: string) {
        if (typed === text.current) return;
        text.current = typed;
        hasTyped.current = true;
        noteEdit();
      },
      /** Call it when the keys may have changed. */
      noteKeys() {
        if (text.current) noteEdit();
      },
    }),
    [noteEdit],
  );
  return { prompt, isLoaded };
}
