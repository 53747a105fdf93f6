import { t } from 'i18next';
import type { ReactNode } from 'react';
import { Placeholder } from 'tessild';

/** Returns a function that gives the empty prompt another example at each call. */
export function composeAiPanelPlaceholderGenerator({
  examples,
  setAiPanelPromptTemplate,
}: {
  examples: readonly string[];
  setAiPanelPromptTemplate: (template: string) => void;
}): () => ReactNode {
  let count = 0;
  return () => {
    const example = examples[count % examples.length];
    count += 1;
    if (example === undefined) return null;
    return (
      <Placeholder
        content={[
          { type: 'text', value: t('ai.panel.placeholder.example') },
          { type: 'template', value: example },
        ]}
        onClick={({ value }) => setAiPanelPromptTemplate(value)}
      />
    );
  };
}
