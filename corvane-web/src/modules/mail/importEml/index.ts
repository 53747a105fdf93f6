export { useImportEmlAction } from './useImportEmlAction.ts';
export { useImportEmlSelectFileModal } from './useImportEmlSelectFileModal.tsx';
