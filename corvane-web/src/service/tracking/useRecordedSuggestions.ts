import { useEffect } from 'react';
import { LogType } from './LogType.ts';
import { pageTracker } from './pageTracker.ts';

export interface SuggestionsLogParams {
  containerId: string;
  c1?: string;
}

/** Records that suggestions are shown. Returns a function that wraps what a click does, to record it. */
export function useRecordedSuggestions({ containerId: logKey, c1 }: SuggestionsLogParams) {
  useEffect(() => pageTracker.record({ logKey, logType: LogType.Exposure, c1 }), [logKey, c1]);
  return (action: () => void) => () => {
    pageTracker.record({ logKey, logType: LogType.Click, c1 });
    action();
  };
}
