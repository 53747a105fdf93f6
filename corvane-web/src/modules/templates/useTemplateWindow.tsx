import { useComponentToImperativeAPI } from 'corvane-component';
import { lazyDialog } from '#web/utils/lazyDialog.ts';
import type { TemplateWindowProps } from './TemplateWindow.tsx';

const TemplateWindow = lazyDialog(
  async () => (await import('./TemplateWindow.tsx')).TemplateWindow,
);

export type TemplateWindowRequest = Omit<TemplateWindowProps, 'onFinish'>;

/** Render `ctxHolder` once. */
export function useTemplateWindow() {
  const { show, ctxHolder } = useComponentToImperativeAPI(TemplateWindow);
  return { showTemplate: show, ctxHolder };
}
