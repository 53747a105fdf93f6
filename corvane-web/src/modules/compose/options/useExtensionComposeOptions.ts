import { useState } from 'react';
import { type ExtensionComposeOptionValues, useFeatureSet } from '#web/hooks/index.ts';

/** The check boxes that extensions add to a compose page, and what the user has ticked. */
export function useExtensionComposeOptions() {
  const { extensionComposeOptions = [] } = useFeatureSet();
  const [composeOptions, setComposeOptions] = useState<ExtensionComposeOptionValues>({});
  return {
    composeOptions,
    checkboxes: extensionComposeOptions.flatMap(({ extensionId, options }) =>
      options.map(({ key, label }) => ({
        key: `${extensionId}/${key}`,
        label,
        checked: composeOptions[extensionId]?.[key] ?? false,
        onChange: (isTicked: boolean) =>
          setComposeOptions((all) => ({
            ...all,
            [extensionId]: { ...all[extensionId], [key]: isTicked },
          })),
      })),
    ),
  };
}
