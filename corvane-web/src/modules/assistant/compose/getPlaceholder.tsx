import type { ComponentProps } from 'react';
import type { EditorAssistant } from '#web/service/bodyEditor/index.ts';
import { ComposeSubjectAiPlaceholder } from './ComposeSubjectAiPlaceholder.tsx';

/** What an empty body offers. The row of tools makes it superfluous. */
export function getPlaceholder({
  mode,
  ...props
}: ComponentProps<typeof ComposeSubjectAiPlaceholder> & Pick<EditorAssistant, 'mode'>) {
  if (mode === 'ai-toolbar' || props.composer.getRepliedMailDetail()) return undefined;
  return <ComposeSubjectAiPlaceholder {...props} />;
}
