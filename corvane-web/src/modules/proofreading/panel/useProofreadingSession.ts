/*
 * Builds the proofreading of one editor and ties its life to a React effect. The effect makes a
 * session from the service's two checkers, the two local capitalisation checkers, an editor host
 * and an auto-correct executor, and its cleanup disposes of them. A second effect passes changed
 * preferences to the running session, so switching a checker doesn't start a new one. Callers get
 * `undefined` until the preferences have loaded and a session has been set.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { EditorInstance } from '#web/service/bodyEditor/index.ts';
import { createRoosterAutoCorrectExecutor } from '../autoCorrect/createRoosterAutoCorrectExecutor.ts';
import {
  englishPronounCapitalizationChecker,
  getEnglishPronounCapitalizationCorrection,
} from '../autoCorrect/englishPronounCapitalization.ts';
import {
  getSentenceCapitalizationCorrection,
  sentenceInitialCapitalizationChecker,
} from '../autoCorrect/sentenceInitialCapitalization.ts';
import { createEditorProofreadingHost } from '../editor/createEditorProofreadingHost.ts';
import {
  createServiceCheckers,
  type ProofreadingServiceCheckers,
} from '../engine/service/createServiceCheckers.ts';
import type { EditorProofreadingEnSettings } from '../settings/editorProofreadingSettings.ts';

const autoCorrectHandlers = [
  getSentenceCapitalizationCorrection,
  getEnglishPronounCapitalizationCorrection,
];

type Preferences = Pick<EditorProofreadingEnSettings, 'grammarChecker' | 'clarityChecker'>;

function getEnabledCheckerIds(
  { grammar, clarity }: ProofreadingServiceCheckers,
  { grammarChecker, clarityChecker }: Preferences,
): string[] {
  // With grammar on and clarity off this gives three ids, as both capitalisation checkers follow
  // the grammar switch.
  return [
    ...(grammarChecker.enabled
      ? [
          grammar.id,
          sentenceInitialCapitalizationChecker.id,
          englishPronounCapitalizationChecker.id,
        ]
      : []),
    ...(clarityChecker.enabled ? [clarity.id] : []),
  ];
}

/**
 * An empty list stops automatic correction without taking the executor down.
 */
const getHandlers = ({ grammarChecker }: Preferences) =>
  grammarChecker.autoCorrect ? autoCorrectHandlers : [];

/** Connects everything that proofreads an editor, until `dispose`. */
export function startProofreadingSession(
  editor: EditorInstance,
  service: ProofreadingServiceCheckers,
  preferences: Preferences,
) {
  const host = createEditorProofreadingHost({
    editor,
    checkers: [
      service.grammar,
      sentenceInitialCapitalizationChecker,
      englishPronounCapitalizationChecker,
      service.clarity,
    ],
    initialEnabledCheckerIds: getEnabledCheckerIds(service, preferences),
  });
  const autoCorrect = createRoosterAutoCorrectExecutor({
    editor: editor.editor,
    root: editor.root,
    handlers: getHandlers(preferences),
    resolveLiveTextUnit: host.resolveLiveTextUnit,
    resolveRestoredLiveTextUnit: host.resolveRestoredLiveTextUnit,
    onCorrected: () => host.queueEditorEvent({ type: 'modelChanged', trigger: 'wordBoundary' }),
  });
  // Connected before the first words are corrected below, so the host already knows the executor
  // by then.
  const disconnect = host.connectAutoCorrect(autoCorrect);
  // Users type while this code and their preferences load.
  for (const word of editor.takeFirstWords()) autoCorrect.correct(word);
  return {
    host,
    isServiceAvailable: service.isAvailable,
    applyPreferences(changed: Preferences) {
      host.runtime.setEnabledCheckers(getEnabledCheckerIds(service, changed));
      autoCorrect.setHandlers(getHandlers(changed));
    },
    dispose() {
      // The link goes first, then the executor, which uses the host's resolvers, then the host,
      // and last the service whose checkers the host was given.
      disconnect();
      autoCorrect.dispose();
      host.dispose();
      service.dispose();
    },
  };
}

export type ProofreadingSession = ReturnType<typeof startProofreadingSession>;

/** Proofreads an editor while the view is mounted, once the user's preferences are known. */
export function useProofreadingSession(
  editor: EditorInstance,
  { grammarChecker, clarityChecker, isInitialLoading }: Preferences & { isInitialLoading: boolean },
): ProofreadingSession | undefined {
  const { requestClient } = useCoreSDK();
  const [session, setSession] = useState<ProofreadingSession>();
  // An effect event reads the preferences of the latest render without making them a reason for
  // the effect below to start over.
  const start = useEffectEvent(() =>
    startProofreadingSession(editor, createServiceCheckers(requestClient), {
      grammarChecker,
      clarityChecker,
    }),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them needs a session of its own
  useEffect(() => {
    if (isInitialLoading) return;
    const started = start();
    setSession(started);
    // Also runs when a dependency changes, so the old session is disposed of before the next one
    // starts.
    return () => {
      setSession(undefined);
      started.dispose();
    };
  }, [editor, requestClient, isInitialLoading]);

  // Runs for a new session too, which covers preferences that changed between its start and this
  // render.
  useEffect(() => {
    session?.applyPreferences({ grammarChecker, clarityChecker });
  }, [session, grammarChecker, clarityChecker]);
  return session;
}
