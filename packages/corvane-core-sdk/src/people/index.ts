export type { PagedListReactiveModel, PagedListValue } from '../base/PagedListReactiveModel.ts';
export * from './constants.ts';
export type { ContactInfo } from './contacts/ContactInfoReactiveModel.ts';
export type { ContactToSave } from './contacts/contactOperations.ts';
export type {
  ContactImportParams,
  ContactImportTaskReactiveModel,
  ContactImportValue,
} from './contacts/contactTransfer.ts';
export type { PeopleSDK } from './createPeopleSDK.ts';
export {
  getBasicInfo,
  type PeopleDetailReactiveModel,
  type PeopleDetailScope,
  type PeopleDetailValue,
} from './detail/peopleDetail.ts';
export type { DepartmentChain } from './directory/departmentChain.ts';
export type { Department } from './directory/departments.ts';
export type {
  ContactFolder,
  ContactsFoldersValue,
} from './folders/ContactsFoldersReactiveModel.ts';
export type { ContactFolderShareError } from './folders/folderOperations.ts';
export * from './getUserDisplayName.ts';
export type { MailGroupSettingsParams } from './mailGroups/mailGroupOperations.ts';
export * from './recipients/filterHollburnRecipients.ts';
export type { SearchPeopleParams, SearchPeopleType } from './search/peopleSearches.ts';
