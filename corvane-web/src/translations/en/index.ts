import assistant from './assistant.json' with { type: 'json' };
import assistantPanel from './assistantPanel.json' with { type: 'json' };
import assistantReading from './assistantReading.json' with { type: 'json' };
import audit from './audit.json' with { type: 'json' };
import calendar from './calendar.json' with { type: 'json' };
import calendarEditor from './calendarEditor.json' with { type: 'json' };
import common from './common.json' with { type: 'json' };
import compose from './compose.json' with { type: 'json' };
import composeFields from './composeFields.json' with { type: 'json' };
import dataDirectory from './dataDirectory.json' with { type: 'json' };
import desktopWindows from './desktopWindows.json' with { type: 'json' };
import drive from './drive.json' with { type: 'json' };
import editor from './editor.json' with { type: 'json' };
import foundation from './foundation.json' with { type: 'json' };
import header from './header.json' with { type: 'json' };
import login from './login.json' with { type: 'json' };
import mailBody from './mailBody.json' with { type: 'json' };
import mailCommands from './mailCommands.json' with { type: 'json' };
import mailCrypto from './mailCrypto.json' with { type: 'json' };
import mailExport from './mailExport.json' with { type: 'json' };
import mailList from './mailList.json' with { type: 'json' };
import mailMerge from './mailMerge.json' with { type: 'json' };
import mailNavigation from './mailNavigation.json' with { type: 'json' };
import mailReading from './mailReading.json' with { type: 'json' };
import people from './people.json' with { type: 'json' };
import peoplePicker from './peoplePicker.json' with { type: 'json' };
import preference from './preference.json' with { type: 'json' };
import previewEml from './previewEml.json' with { type: 'json' };
import print from './print.json' with { type: 'json' };
import pst from './pst.json' with { type: 'json' };
import rules from './rules.json' with { type: 'json' };
import search from './search.json' with { type: 'json' };
import security from './security.json' with { type: 'json' };
import settings from './settings.json' with { type: 'json' };
import shell from './shell.json' with { type: 'json' };
import templates from './templates.json' with { type: 'json' };
import timeZones from './timeZones.json' with { type: 'json' };

/** The English texts of the pages; each feature adds a file of its own. */
export const en = {
  ...common,
  ...assistant,
  ...assistantPanel,
  ...assistantReading,
  ...audit,
  ...calendar,
  ...calendarEditor,
  ...search,
  ...compose,
  ...composeFields,
  ...dataDirectory,
  ...desktopWindows,
  ...drive,
  ...editor,
  ...foundation,
  ...templates,
  ...timeZones,
  ...security,
  ...settings,
  ...shell,
  ...header,
  ...login,
  ...mailCrypto,
  ...mailExport,
  ...mailList,
  ...mailMerge,
  ...mailBody,
  ...mailCommands,
  ...mailNavigation,
  ...mailReading,
  ...people,
  ...peoplePicker,
  ...preference,
  ...previewEml,
  ...print,
  ...pst,
  ...rules,
};
