import { useObservable } from 'corvane-component';
import { observable } from 'corvane-utils';
import type { WritingFeed, WritingFeedValue } from '#web/service/assistant/index.ts';

const noFeed = observable<WritingFeedValue | undefined>(undefined);

/** The latest value of a feed. */
export const useFeed = (feed: WritingFeed | undefined): WritingFeedValue | undefined =>
  useObservable<WritingFeedValue | undefined>(feed ?? noFeed);
