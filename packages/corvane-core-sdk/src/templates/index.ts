export type { TemplateSDK } from './createTemplateSDK.ts';
export type { TemplateListItem } from './TemplateListReactiveModel.ts';
export type { SentTemplate } from './templateOperations.ts';
export type {
  TemplateDetail,
  TemplateMessage,
  TemplateScope,
  TemplateType,
} from './templateRecords.ts';
