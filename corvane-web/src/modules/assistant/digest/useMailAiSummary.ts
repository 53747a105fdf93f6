/*
 * Builds the digest address for one mail and hands it to the shared stream hook, with a factory
 * that makes the reader for the partial answers.
 */
import { streamPaths } from 'corvane-interface';
import { serializeQuery } from 'corvane-utils';
import { useCallback } from 'react';
import { useAiSseResource } from '../streams/useAiSseResource.ts';
import { createConversationDigestMessageHandler } from './conversationDigest.ts';

/** Streams what the assistant makes of a mail and its conversation. */
export function useMailAiSummary({
  mailId,
  includeSummary,
}: {
  mailId: string;
  includeSummary: boolean;
}) {
  const query = serializeQuery({ mailId, includeSummary: includeSummary ? 'true' : undefined });
  const { load, ...stream } = useAiSseResource({
    urlPath: `${streamPaths.conversationDigest}?${query}`,
    method: 'GET',
    createMessageHandler: createConversationDigestMessageHandler,
  });
  // Takes no arguments, so an event passed by a click handler does not reach the request; it
  // changes only when the inner load does.
  return { ...stream, load: useCallback(() => load({}), [load]) };
}
