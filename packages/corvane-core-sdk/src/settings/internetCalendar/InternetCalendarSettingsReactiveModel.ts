/*
 * Tracks whether the account's calendar is published and under which URL, and can replace or close
 * that publication. The service supplies only an email and a calendar id; the URL is built here
 * from a template in the system environment. Fetching and replacing share that step through
 * toPublication. Both write methods refuse to run while the model is loading, since they depend on
 * the current URL.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import { confirmIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getSystemEnv } from '../../utils/readConfig.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';
import { buildInternetCalendarUrl } from './buildInternetCalendarUrl.ts';

type Deps = SettingsDeps & Pick<SdkDeps, 'getSystemEnvRM'>;
type Publication = { calendarUrl: string; isCalendarUrlEnabled: boolean };

/**
 * The state without a publication, used both when the service reports no calendar id and when the
 * user closes the calendar.
 */
const closed: Publication = { calendarUrl: '', isCalendarUrlEnabled: false };

function toPublication(email: string, internetCalendarId: string, urlTemplate: string) {
  return buildInternetCalendarUrl({ email, internetCalendarId, urlTemplate }).applyOnOk(
    ({ url }) => ({
      calendarUrl: url,
      isCalendarUrlEnabled: true,
    }),
  );
}

async function fetchPublication(deps: Deps): Promise<EitherResult<Publication>> {
  // With '0' the request only reads the present calendar; '1' makes the service create a new one.
  const response = await deps.requestClient.request('SettingGeneralGetInternetCalendar', {
    isCreateNew: '0',
  });
  if (response.isErr()) return response;
  const { email = '', internetCalId } = response.value;
  // Without an id there is nothing to build, so the environment is not even read.
  if (!internetCalId) return ok(closed);
  const { stringConfig } = await getSystemEnv(deps);
  return toPublication(email, internetCalId, stringConfig?.internetCalUrl ?? '');
}

/** The URL under which other calendar programs can subscribe to the account's calendar. */
export class InternetCalendarSettingsReactiveModel extends SettingsModel<Publication> {
  readonly #getSystemEnvRM: Deps['getSystemEnvRM'];

  constructor(deps: Deps) {
    // Until the first fetch the URL is empty although the flag is already true, so the flag alone
    // does not prove that there is a URL to show.
    super(deps, {
      initial: { calendarUrl: '', isCalendarUrlEnabled: true },
      fetch: () => fetchPublication(deps),
    });
    this.#getSystemEnvRM = deps.getSystemEnvRM;
  }

  async createNewAndDestroyOldInternetCalendar(): Promise<EitherResult<{ msg?: string }>> {
    // The template is read synchronously from the environment model, so a missing one gives the
    // same error as a model that is still loading.
    const urlTemplate = this.#getSystemEnvRM().value.env.stringConfig?.internetCalUrl;
    if (this.value.isLoading || !urlTemplate) {
      return err({
        code: GlobalErrCode.INTERNET_CALENDAR_CREATE_NEW_FAILED_LOADING_DATA,
        reason: 'can not call generateInternetCalendar  when internetCalendarRM is loading',
      });
    }
    // Remembered before the request, because the check needs the old URL to tell a new calendar
    // from the one it replaces.
    const { calendarUrl } = this.value;
    const request = (isCreateNew: NumericBoolean) =>
      this.deps.requestClient.request('SettingGeneralGetInternetCalendar', { isCreateNew });
    const response = await confirmIfLost(
      () => request(NumericBoolean.True),
      async () =>
        (await request(NumericBoolean.False)).applyOnOk((present) => {
          // If the old URL was .../x1 and the service now reports x2, the built URL differs and
          // the new calendar exists. The same URL, no id or a template error yields undefined. The
          // raw response is returned, not the URL, so the code below handles both outcomes alike.
          const { email = '', internetCalId } = present;
          const found = internetCalId
            ? toPublication(email, internetCalId, urlTemplate)
            : undefined;
          const isNew = found?.isOk() && found.value.calendarUrl !== calendarUrl;
          return isNew ? present : undefined;
        }),
    );
    if (response.isErr()) return response;
    const { email = '', internetCalId, msg } = response.value;
    if (!internetCalId) {
      return err({
        code: GlobalErrCode.INTERNET_CALENDAR_URL_BUILT_FAILED_INTERNETCALID_FROM_SERVER_UNDEFINED,
        reason: 'the internetCalId from server undefined',
      });
    }
    const publication = toPublication(email, internetCalId, urlTemplate);
    if (publication.isErr()) return publication;
    // Nothing is committed if the state already holds this URL.
    if (publication.value.calendarUrl !== this.value.calendarUrl) this.commit(publication.value);
    return ok({ msg });
  }

  async destroyInternetCalendar(): Promise<EitherResult<undefined>> {
    // Taken before the optimistic write, so the second callback can give back the URL and flag
    // that were shown until then.
    const { isLoading, calendarUrl, isCalendarUrlEnabled } = this.value;
    if (isLoading) {
      return err({
        code: GlobalErrCode.INTERNET_CALENDAR_DESTROY_FAILED_LOADING_DATA,
        reason: 'can not call clearInternetCalendar when internetCalendarRM is loading',
      });
    }
    return this.writeOptimistically(
      () => closed,
      () => ({ calendarUrl, isCalendarUrlEnabled }),
      () => this.deps.requestClient.request('SettingGeneralCloseInternetCalendar', {}),
    );
  }
}
