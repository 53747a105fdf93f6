import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';
import type { TemplateWindowProps } from './TemplateWindow.tsx';

const TemplateWindow = lazy(async () => ({
  default: (await import('./TemplateWindow.tsx')).TemplateWindow,
}));

export type TemplateWindowRequest = Omit<TemplateWindowProps, 'onFinish'>;

/** Render `ctxHolder` once. */
export function useTemplateWindow() {
  const { show, ctxHolder } = useComponentToImperativeAPI(TemplateWindow);
  return { showTemplate: show, ctxHolder };
}
