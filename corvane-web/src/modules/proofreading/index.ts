export { proofreadingContributions } from './contributions.ts';
export { EditorProofreadingCheckEngine } from './engine/CheckEngine.ts';
export {
  createServiceCheckers,
  type ProofreadingServiceCheckers,
} from './engine/service/createServiceCheckers.ts';
export type * from './engine/types.ts';
export { useComposeEditorProofreadingSettings } from './settings/useComposeEditorProofreadingSettings.ts';
