import { lazy, Suspense, useMemo, useState } from 'react';
import type { TemplateWindowProps } from './TemplateWindow.tsx';

const TemplateWindow = lazy(async () => ({
  default: (await import('./TemplateWindow.tsx')).TemplateWindow,
}));

export type TemplateWindowRequest = Omit<TemplateWindowProps, 'onClose'>;

/** Render `modalPlaceholder` once. */
export function useTemplateWindow() {
  const [request, setRequest] = useState<TemplateWindowRequest>();
  const showTemplate: (request: TemplateWindowRequest) => void = setRequest;
  const modalPlaceholder = useMemo(
    () =>
      request && (
        <Suspense>
          <TemplateWindow {...request} onClose={() => setRequest(undefined)} />
        </Suspense>
      ),
    [request],
  );
  return { showTemplate, modalPlaceholder };
}
