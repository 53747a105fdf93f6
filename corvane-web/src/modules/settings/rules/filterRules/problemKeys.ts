import { GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';

const prompt = 'setting.mailSetting.mailFilterRule.prompt';

/** The message for each way in which the form can be invalid. */
export const problemKeys: Partial<Record<string, ParseKeys>> = {
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NAME_EMPTY]: `${prompt}.nameEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NO_ACTION]: `${prompt}.noAction`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_ADDRESS_EMPTY]: `${prompt}.fromEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_ADDRESS_INVALID]: `${prompt}.fromInvalid`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_DEPARTMENT_EMPTY]: `${prompt}.departmentEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_TO_ADDRESS_EMPTY]: `${prompt}.toEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_TO_ADDRESS_INVALID]: `${prompt}.toInvalid`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_SUBJECT_EMPTY]: `${prompt}.subjectEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_MAIL_SIZE_CONDITION_EMPTY]: `${prompt}.sizeEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_MAIL_SIZE_CONDITION_INVALID]: `${prompt}.sizeInvalid`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FOLDER_TO_SAVE_EMPTY]: `${prompt}.folderToSaveEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NORMAL_TAGS_EMPTY]: `${prompt}.tagsToSetEmpty`,
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_REPLY_CONTENT_EMPTY]:
    'settings.copy.mail.mail044120',
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_FORWARD_TARGETS_EMPTY]:
    'settings.copy.mail.mail044119',
  [GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_FORWARD_TARGETS_INVALID]: `${prompt}.autoForwardEmail.invalid`,
};
