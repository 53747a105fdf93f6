/*
 * Builds the compose toolbar by cutting the basic one into three parts and putting the items of
 * the host before and between them.
 */
import { BASIC_TOOLBAR_CONFIG, TOOLBAR_SEPARATOR } from '../toolbar/toolbarConfig.ts';

export function buildComposeToolbarConfig(options: {
  aiMode?: 'ai-toolbar' | 'ai-button';
  hasExtra?: boolean;
  hasTemplates?: boolean;
  hasVariables?: boolean;
}): string[] {
  // The end of the first group, with its separator: for a, b, | this is 3.
  const undoEnd = BASIC_TOOLBAR_CONFIG.indexOf(TOOLBAR_SEPARATOR) + 1;
  // Expects the link item behind that first separator, or the middle part would be empty.
  const formattingEnd = BASIC_TOOLBAR_CONFIG.indexOf('link') + 1;
  const groupIf = (isShown: boolean | undefined, key: string) =>
    isShown ? [key, TOOLBAR_SEPARATOR] : [];
  return [
    ...groupIf(options.aiMode === 'ai-toolbar', 'ai-tools-toggle'),
    ...(options.hasExtra ? ['toolbar-extra'] : []),
    ...groupIf(options.hasTemplates, 'template'),
    ...groupIf(options.hasVariables, 'insert-variable'),
    ...BASIC_TOOLBAR_CONFIG.slice(0, undoEnd),
    ...groupIf(options.aiMode === 'ai-button', 'ai-button'),
    ...BASIC_TOOLBAR_CONFIG.slice(undoEnd, formattingEnd),
    ...['source', 'emoji', 'signature', TOOLBAR_SEPARATOR],
    ...BASIC_TOOLBAR_CONFIG.slice(formattingEnd),
  ];
}
