export { EditorAsynField } from './core/EditorAsynField.ts';
export { EditorField } from './core/EditorField.ts';
export { EDITING_MARK } from './core/editingMarks.ts';
export { RavelinEditor, type RavelinEditorConfig } from './core/RavelinEditor.ts';
export { allPlugins, pluginRegistry } from './plugins.ts';
export { defaultToolbar } from './toolbar/defaultToolbar.ts';
export { parseToolbarConfig } from './toolbar/parseToolbarConfig.ts';
export * from './toolbar/ToolbarManager.ts';
export * from './types.ts';
