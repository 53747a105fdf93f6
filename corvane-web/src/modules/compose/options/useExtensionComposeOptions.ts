import { type ExtensionComposeOptionValues, useFeatureSet } from '#web/hooks/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { createComposerState } from './createComposerState.ts';

const useTickedOptions = createComposerState<ExtensionComposeOptionValues>();

/** The check boxes that extensions add to a compose page, and what the user has ticked. */
export function useExtensionComposeOptions(composer: Composer) {
  const { extensionComposeOptions = [] } = useFeatureSet();
  const [composeOptions = {}, setComposeOptions] = useTickedOptions(composer);
  return {
    composeOptions,
    checkboxes: extensionComposeOptions.flatMap(({ extensionId, options }) =>
      options.map(({ key, label }) => ({
        key: `${extensionId}/${key}`,
        label,
        checked: composeOptions[extensionId]?.[key] ?? false,
        onChange: (isTicked: boolean) =>
          setComposeOptions({
            ...composeOptions,
            [extensionId]: { ...composeOptions[extensionId], [key]: isTicked },
          }),
      })),
    ),
  };
}
