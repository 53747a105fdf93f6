export { findTemplateEnd } from './apply/templateBody.ts';
export type { UsableTemplate } from './apply/useApplyTemplate.ts';
export { useApplyTemplateToCompose } from './apply/useApplyTemplateToCompose.tsx';
export * from './apply/useTemplateCopyMailLifecycle.ts';
export {
  createPrepareTemplateContentForEditingByMailId,
  type PrepareTemplateContent,
  type TemplateMailSource,
} from './edit/templateContent.ts';
export type { TemplateDialogContent } from './TemplateWindow.tsx';
export * from './templateHooks.ts';
export * from './useTemplateWindow.tsx';
