import type { IMailData } from 'corvane-core-sdk';

const opened = new Map<string, number>();

/** By conversation, when the latest mail came that those on the screen had as the user opened or returned to them. */
export const openedConversations: ReadonlyMap<string, number> = opened;

/**
 * Call it when a conversation comes to the screen, and the returned function when it goes. What arrives in
 * between isn't meant by commands on it until it is read.
 */
export function noteOpenedConversation(sessionId: string, mails: readonly IMailData[]): () => void {
  opened.set(sessionId, Math.max(...mails.map(({ timestamp }) => timestamp)));
  return () => opened.delete(sessionId);
}

/** Call it after a command. The next one is meant for what it has left. */
export function forgetOpenedConversations(sessionIds: readonly string[]): void {
  for (const id of sessionIds) opened.delete(id);
}
