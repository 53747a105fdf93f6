const inputErrors = [
  /^SETTINGS_(?:MAIL_FILTER_RULE|BIND_SECURITY_MOBILE|PROFILE|VALIDATE_QUESTIONS)_.*(?:_EMPTY|_INVALID|_UNSUPPORTED|_NO_ACTION)$/,
  /^(?:MAIL_NAV|CALENDAR_FOLDER|PEOPLE_CONTACT_FOLDER|DRIVE_FILE)_NAME_(?:EMPTY|LENGTH_EXCEED)$/,
  /^MAIL_FOLDER_NAME_EXISTED$/,
  /^DRIVE_SHARE_FILE_ADDRESSES_EMPTY$/,
  /^CALENDAR_FREE_BUSY_PARTICIPANT_(?:ALREADY_EXISTS|EMAIL_INVALID)$/,
  /^(?:AUTO_FORWARD|POP)_ACCOUNT_ADD_FAILED_.*ALREADY_EXISTS$/,
  /^AUTO_REPLY_SET_AUTO_REPLY_FAILED_/,
  /^CONTACT_.*_IMPORT_.*FAILED_CODE_IN_RESPONSE_INVALID$/,
];

/** Whether what the user has entered or chosen was refused, so that its message says all there is. */
export const isInputError = (code: string): boolean =>
  inputErrors.some((pattern) => pattern.test(code));
