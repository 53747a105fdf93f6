/*
 * Fetches lists of suggested smart tags and gives them one shape, with tags, loading, error and
 * retry. A shared hook stores the latest result and derives that state from it. The two exported
 * hooks supply the request, rename the service's fields and fetch from an effect unless told to
 * skip.
 */
import { useRaceRequest } from 'corvane-component';
import { type EitherResult, ok } from 'corvane-err-utils';
import { useCallback, useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export interface SuggestedSmartTag {
  title: string;
  /** The rule, in words. */
  desc: string;
  color: string;
}

/**
 * No result yet means loading, and a failed one gives an empty list along with its error. Pass a
 * memoised request: retry is a dependency of the callers' effects, where a new one would fetch
 * again.
 */
function useTagList<Tag>(request: () => Promise<EitherResult<Tag[]>>) {
  const [result, setResult] = useState<EitherResult<Tag[]>>();
  const retry = useRaceRequest<void, EitherResult<Tag[]>>({ request, callback: setResult });
  const state = {
    tags: result?.isOk() ? result.value : [],
    loading: result === undefined,
    error: result?.isErr() ? result.value : undefined,
    retry,
  };
  // The setter is handed out too, so that a caller can return to the loading state.
  return [state, setResult] as const;
}

/** The smart tags that the service suggests for this mailbox. */
export function useIntelligentTagSuggestions({ skip = false }: { skip?: boolean } = {}) {
  const { requestClient } = useCoreSDK();
  const [state, setResult] = useTagList<SuggestedSmartTag>(
    useCallback(async () => {
      const result = await requestClient.request('NavigateGetIntelligentTagSuggestions', {});
      if (result.isErr()) return result;
      // An answer without tags counts as an empty list, not as a failure.
      const { tags = [] } = result.value;
      return ok(
        tags.map(({ name, description, color }) => ({ title: name, desc: description, color })),
      );
    }, [requestClient]),
  );
  const { retry } = state;
  useEffect(() => {
    // Skipping leaves the result unset, so loading stays true and callers have to take their own
    // skip condition into account.
    if (skip) return;
    // Drops the previous tags or error first, so that a repeated fetch shows as loading again. A
    // plain retry() skips this and keeps the old state until the answer arrives.
    setResult(undefined);
    void retry();
  }, [skip, retry, setResult]);
  return state;
}

/** The smart tags that the service offers to everyone, in the page's language. */
export function useSystemSmartTags({ skip = false }: { skip?: boolean } = {}) {
  const { requestClient } = useCoreSDK();
  const { language } = useTranslation().i18n;
  const [state] = useTagList<SuggestedSmartTag & { id: string }>(
    useCallback(async () => {
      const result = await requestClient.request('NavigateGetSystemTags', {});
      if (result.isErr()) return result;
      const { tags = [] } = result.value;
      return ok(
        tags.map(({ id, name, description, color }) => ({
          id,
          title: name,
          desc: description,
          color,
        })),
      );
    }, [requestClient]),
  );
  const { retry } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the service translates the tags.
  useEffect(() => {
    // A language change fetches again without clearing, so the tags in the former language stay
    // visible until the new ones arrive.
    if (!skip) void retry();
  }, [skip, retry, language]);
  return state;
}
