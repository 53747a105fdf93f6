import { type BasicError, type EitherResult, err } from 'corvane-err-utils';
import { customConfiguration } from '#common/customConfig/index.ts';
import { findSystemLanguages, loadDialogs } from '../../host/index.ts';
import { getPreferredAppLanguage } from '../../preference/getPreferredAppLanguage.ts';
import { createTranslation, getAppName } from '../../utils/translation.ts';
import { fixUserDataRoot } from './fixUserDataRoot.ts';
import type { UserDataLocationStore } from './userDataLocation.ts';

/** Lets a user connect the disk that holds their data; fails if they cancel. */
export async function promptForUserDataRoot(
  location: UserDataLocationStore,
  failure: BasicError,
): Promise<EitherResult<string>> {
  const { t } = createTranslation(
    getPreferredAppLanguage({
      supportedLanguage: customConfiguration.supportedLangs,
      preferredSystemLanguages: findSystemLanguages(process.env),
    }),
  );
  const path = await location.readActivePathOrDefault();
  const dialogs = await loadDialogs(process.env);
  const requesting = dialogs.showMessageBox({
    type: 'error',
    title: getAppName(t),
    message:
      t('desktop.startup.dataDirectoryFailed', { path: path.isOk() ? path.value : '' }) +
      t('misctext.errorCode.suffix', { code: failure.code }),
    buttons: [t('desktop.startup.tryAgain'), t('desktop.db.error.prompt.quit')],
    defaultId: 0,
    cancelId: 1,
  });
  // Without a display there is nobody to ask.
  const response = await requesting.catch(() => 1);
  if (response !== 0) return err(failure);
  const root = await fixUserDataRoot(location);
  return root.isOk() ? root : promptForUserDataRoot(location, root.value);
}
