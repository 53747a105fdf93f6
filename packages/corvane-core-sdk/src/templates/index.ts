export type { TemplateSDK } from './createTemplateSDK.ts';
export type { TemplateListItem } from './TemplateListReactiveModel.ts';
export type {
  TemplateDetail,
  TemplateMessage,
  TemplateRecipient,
  TemplateScope,
  TemplateType,
} from './templateRecords.ts';
