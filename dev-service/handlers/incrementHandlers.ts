/*
 * Answers a batch of calendar sync requests with the changes since the increment id that each one
 * names.
 */
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { z } from 'zod';
import { calendarChangesSince } from '../sync/calendarChanges.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';

/**
 * Storage types other than the calendar fail validation. `storageOwner` is required but not used,
 * as changes come from the caller's own mailbox.
 */
const incrementRequest = z.object({
  startIncrementId: z.number().int().min(0),
  storageOwner: z.string(),
  storageType: z.literal(QueryMimeItemsStorageTypes.Calendar),
});

export const incrementHandlers: Handlers = {
  MMSLoadIncrement: handler(
    { param: jsonText(z.array(incrementRequest)) },
    ({ param }, { mailbox }) => ({
      dataList: param.map(({ storageType, startIncrementId }) => ({
        storageType,
        incrementData: calendarChangesSince(mailbox, startIncrementId),
      })),
    }),
  ),
};
