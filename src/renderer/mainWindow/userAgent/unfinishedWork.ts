import { norvo } from '../../norvo.ts';

interface UnfinishedWork {
  accountId: string;
  /** For the question before it is stopped. */
  text: string;
  /** For the next start, if the application ends before it is done, with or without a question. */
  interruptedText?: string;
}

const works = new Set<UnfinishedWork>();

/** The account's id comes last, so that its removal deletes the texts. */
const keyPrefix = 'interrupted-work:';

/** One text serves several works of a kind, such as uploads that were begun one after the other. */
const listTexts = (name: 'text' | 'interruptedText', accountId?: string): string[] => {
  const own = [...works].filter((work) => accountId === undefined || work.accountId === accountId);
  return [...new Set(own.flatMap((work) => work[name] ?? []))];
};

/** What the user should know about running work, of one account or all, before it is stopped. */
export const describeUnfinishedWork = (accountId?: string): string =>
  listTexts('text', accountId).join('\n\n');

/** A logout of the desktop or a crash asks nobody, so the page's storage has what would be interrupted. */
function update(accountId: string): void {
  void norvo.currentWindow.setUnfinishedWork(describeUnfinishedWork());
  const texts = listTexts('interruptedText', accountId);
  if (texts.length > 0) localStorage.setItem(keyPrefix + accountId, texts.join('\n'));
  else localStorage.removeItem(keyPrefix + accountId);
}

export function markUnfinishedWork(work: UnfinishedWork): () => void {
  const own = { ...work };
  works.add(own);
  update(own.accountId);
  return () => {
    if (works.delete(own)) update(own.accountId);
  };
}

/** Returns what the end of the last page has interrupted, once. Call it before anything can run. */
export function takeInterruptedWork(): string[] {
  const keys = Object.keys(localStorage).filter((key) => key.startsWith(keyPrefix));
  return keys.flatMap((key) => {
    const texts = localStorage.getItem(key)?.split('\n') ?? [];
    localStorage.removeItem(key);
    return texts;
  });
}
