import type { SettingsV2Store } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import { createSerialQueue, type SerialQueue } from 'corvane-utils';
import { z } from 'zod';

// Fields that a later version adds are kept.
const editorProofreadingEnSettingsSchema = z.looseObject({
  grammarChecker: z
    .looseObject({
      enabled: z.boolean().default(true),
      /** Capitalises words while the user types. */
      autoCorrect: z.boolean().default(true),
    })
    .prefault({}),
  clarityChecker: z.looseObject({ enabled: z.boolean().default(true) }).prefault({}),
});

export type EditorProofreadingEnSettings = z.infer<typeof editorProofreadingEnSettingsSchema>;

/** One entry per locale, of which this client reads only "en_US". */
export type EditorProofreadingSettings = Record<string, unknown> & {
  en_US: EditorProofreadingEnSettings;
};

export interface EditorProofreadingSettingsChanges {
  grammarChecker?: Partial<EditorProofreadingEnSettings['grammarChecker']>;
  clarityChecker?: Partial<EditorProofreadingEnSettings['clarityChecker']>;
}

export const DEFAULT_EDITOR_PROOFREADING_EN_SETTINGS: EditorProofreadingEnSettings =
  editorProofreadingEnSettingsSchema.parse({});
export const DEFAULT_EDITOR_PROOFREADING_SETTINGS: EditorProofreadingSettings = {
  en_US: DEFAULT_EDITOR_PROOFREADING_EN_SETTINGS,
};

function isEditorProofreadingSettingsPayload(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Reads the stored text. What is missing or unusable gets its defaults. */
export function readEditorProofreadingSettings(
  storedText: string | undefined,
): EditorProofreadingSettings {
  const parsed = storedText ? jsonParse(storedText) : undefined;
  if (!parsed?.isOk() || !isEditorProofreadingSettingsPayload(parsed.value)) {
    return DEFAULT_EDITOR_PROOFREADING_SETTINGS;
  }
  const stored = parsed.value.en_US;
  const { data } = editorProofreadingEnSettingsSchema.safeParse(stored);
  return {
    ...parsed.value,
    // In the stored order.
    en_US: data ? Object.assign({}, stored, data) : DEFAULT_EDITOR_PROOFREADING_EN_SETTINGS,
  };
}

/** Each update builds on the one before it, in whichever window of the account that was made. */
const updateQueues = new WeakMap<SettingsV2Store, SerialQueue>();

/**
 * Changes only the given fields. All locales share one stored text, so it is read before each write,
 * and nothing is written if that fails.
 */
export function updateEditorProofreadingSettings(
  store: SettingsV2Store,
  changes: EditorProofreadingSettingsChanges,
): Promise<EitherResult<undefined>> {
  async function update(): Promise<EitherResult<undefined>> {
    const stored = await store.get(['editorProofreadingSettings']);
    if (stored.isErr()) return stored;
    const settings = readEditorProofreadingSettings(stored.value.editorProofreadingSettings);
    const { grammarChecker, clarityChecker } = settings.en_US;
    const changed: EditorProofreadingSettings = {
      ...settings,
      en_US: {
        ...settings.en_US,
        grammarChecker: { ...grammarChecker, ...changes.grammarChecker },
        clarityChecker: { ...clarityChecker, ...changes.clarityChecker },
      },
    };
    return store.update({ editorProofreadingSettings: JSON.stringify(changed) });
  }
  const queue = updateQueues.get(store) ?? createSerialQueue();
  updateQueues.set(store, queue);
  return queue(update);
}
