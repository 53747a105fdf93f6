export type * from './editorAssistant.ts';
export type * from './editorContract.ts';
