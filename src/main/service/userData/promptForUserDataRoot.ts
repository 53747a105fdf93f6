import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { customConfiguration } from '#common/customConfig/index.ts';
import { findSystemLanguages, loadDialogs } from '../../host/index.ts';
import { getPreferredAppLanguage } from '../../preference/getPreferredAppLanguage.ts';
import { createTranslation, getAppName } from '../../utils/translation.ts';
import { fixUserDataRoot } from './fixUserDataRoot.ts';
import type { UserDataLocationStore } from './userDataLocation.ts';

/** The button that starts the application without the data. */
const withoutDataId = 2;

/**
 * Lets a user connect the disk that holds their data, or start without it: a disk can also be lost.
 * Fails if they cancel.
 */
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
  const isMoved = path.isOk() && path.value !== location.defaultUserDataPath;
  const dialogs = await loadDialogs(process.env);
  const requesting = dialogs.showMessageBox({
    type: 'error',
    title: getAppName(t),
    message:
      t('desktop.startup.dataDirectoryFailed', { path: path.isOk() ? path.value : '' }) +
      t('misctext.errorCode.suffix', { code: failure.code }) +
      (isMoved ? `\n\n${t('desktop.startup.withoutData.hint')}` : ''),
    buttons: [
      t('desktop.startup.tryAgain'),
      t('desktop.db.error.prompt.quit'),
      ...(isMoved ? [t('desktop.startup.withoutData')] : []),
    ],
    defaultId: 0,
    cancelId: 1,
  });
  // Without a display there is nobody to ask.
  const response = await requesting.catch(() => 1);
  if (response !== 0 && response !== withoutDataId) return err(failure);
  // Without the data for this run only: the next one looks for it again.
  const standard = { ...location, readConfiguredActivePath: async () => ok(undefined) };
  const root = await fixUserDataRoot(response === withoutDataId ? standard : location);
  return root.isOk() ? root : promptForUserDataRoot(location, root.value);
}
