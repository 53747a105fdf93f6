/*
 * Turns one translation request into a series of progress values for the caller. The body is split
 * into segments and looked up in the cache; a hit is shown at once, while a miss opens one stream
 * that carries the subject and the body segments together. Each change of the stream then passes
 * through `follow` and `show` to the subject run, the live document and `onValue`. Segment ids of
 * HTML bodies carry a run number, which is removed on the way into the cache and when looking
 * entries up, so that a later run can match them.
 */
import { escapeHtmlEntities } from 'corvane-utils';
import { parseInertHtml } from 'corvane-utils/dom';
import { resolveTranslatableBody, stripSegmentRunPrefix } from './resolveTranslatableBody.ts';
import type {
  MailTranslateRequest,
  MailTranslateStream,
} from './stream/createMailTranslateStreamClient.ts';
import type { SubjectTranslationRun } from './subjectTranslation.tsx';
import type { getTranslationCache } from './translationCache.ts';
import type { TranslationRequest, TranslationValue } from './translationTypes.ts';

/** The subject travels as one more segment of the body's request. */
const subjectSegmentId = 'subject';

/**
 * Shared by the whole module and raised before use, so successive HTML runs get the prefixes `r1`,
 * `r2` and so on, and ids from one run never match the marks of another.
 */
let lastRunId = 0;

interface RunDependencies {
  openStream: (request: MailTranslateRequest) => MailTranslateStream;
  cache: ReturnType<typeof getTranslationCache>;
  subjectRun?: SubjectTranslationRun;
  writeSegments: (translations: ReadonlyMap<string, string>) => void;
  onValue: (value: TranslationValue) => void;
}

/** Translates a body segment by segment, or replays it from the cache. Returns a cancel function. */
export function startStreamingRun(
  request: TranslationRequest,
  { openStream, cache, subjectRun, writeSegments, onValue }: RunDependencies,
): () => void {
  const { isHtml, sourceLanguage, targetLanguage } = request;
  const { segments, renderBody } = resolveTranslatableBody({ ...request, runId: ++lastRunId });
  const sourceSubject = subjectRun?.sourceSubject.trim();
  const cacheKey = { ...request, sourceSubject };

  function show(
    translations: ReadonlyMap<string, string>,
    progress: Pick<TranslationValue, 'isLoading' | 'outcome' | 'error'>,
  ) {
    if (isHtml) writeSegments(translations);
    // The subject is not part of the body's count: with the subject and two body segments in the
    // map, 3 - 1 gives 2.
    const translatedSegmentCount = translations.size - Number(translations.has(subjectSegmentId));
    onValue({ ...progress, translatedSegmentCount, translatedBody: renderBody(translations) });
  }

  const cached = cache.get(cacheKey);
  // With neither a segment nor a subject there is nothing to request, so the run reports itself
  // complete without opening a stream.
  if (cached || (segments.length === 0 && !sourceSubject)) {
    const translations = new Map<string, string>();
    for (const { segmentId } of segments) {
      const html = cached?.bodySegments.get(stripSegmentRunPrefix(segmentId));
      if (html !== undefined) translations.set(segmentId, html);
    }
    if (cached?.subject) subjectRun?.publish(cached.subject);
    show(translations, { isLoading: false, outcome: { kind: 'all' } });
    return () => subjectRun?.end();
  }

  const subjectSegments = sourceSubject
    ? [
        {
          segmentId: subjectSegmentId,
          contentHtml: isHtml ? escapeHtmlEntities(sourceSubject) : sourceSubject,
        },
      ]
    : [];
  const stream = openStream({
    sourceLanguage,
    targetLanguage,
    isHtml,
    segments: [...subjectSegments, ...segments],
  });
  let subject: string | undefined;

  function follow() {
    const { state, isLoading, error } = stream.getValue();
    const { received, outcome } = state;
    const subjectHtml = received.get(subjectSegmentId);
    // The received map is cumulative, so each later call still finds the subject in it; this check
    // publishes it just once.
    if (subject === undefined && subjectHtml !== undefined) {
      // In an HTML run the subject was sent escaped, so the reply is decoded to plain text: `A
      // &amp; B` becomes `A & B`.
      subject = isHtml ? parseInertHtml(subjectHtml).body.textContent : subjectHtml;
      subjectRun?.publish(subject);
    }
    // A replay always counts as complete, so nothing less may be cached.
    if (outcome?.kind === 'all') {
      const entries = received
        .entries()
        .map(([id, html]) => [stripSegmentRunPrefix(id), html] as const);
      cache.set(cacheKey, { bodySegments: new Map(entries), subject });
    }
    show(received, { isLoading, outcome, error });
  }

  // Reports the loading state before this function returns, instead of waiting for the first
  // change.
  follow();
  const unsubscribe = stream.subscribe(follow);
  // Unsubscribing comes first, so the changes that disposal sets off no longer reach `onValue`.
  return () => {
    unsubscribe();
    stream.dispose();
    subjectRun?.end();
  };
}
