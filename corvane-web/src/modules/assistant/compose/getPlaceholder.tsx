import { type ComponentProps, lazy, Suspense } from 'react';
import { ErrorBoundary } from '#web/components/index.ts';
import type { EditorAssistant } from '#web/service/bodyEditor/index.ts';
import { ComposeSubjectAiPlaceholder } from './ComposeSubjectAiPlaceholder.tsx';
import type { ReplyPlaceholderHost } from './ReplyPlaceholder.tsx';

const ReplyPlaceholder = lazy(async () => ({
  default: (await import('./ReplyPlaceholder.tsx')).ReplyPlaceholder,
}));

/** What an empty body offers. The row of tools makes it superfluous. */
export function getPlaceholder({
  mode,
  editor,
  onStart,
  ...props
}: ComponentProps<typeof ComposeSubjectAiPlaceholder> &
  Pick<EditorAssistant, 'mode'> &
  ReplyPlaceholderHost) {
  if (mode === 'ai-toolbar') return undefined;
  if (!props.composer.getRepliedMailDetail()) return <ComposeSubjectAiPlaceholder {...props} />;
  return (
    // Without it, the body is just empty.
    <ErrorBoundary fallback={() => null}>
      <Suspense>
        <ReplyPlaceholder composer={props.composer} editor={editor} onStart={onStart} />
      </Suspense>
    </ErrorBoundary>
  );
}
