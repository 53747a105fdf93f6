/*
 * Holds the account's automatic reply settings and saves changes to them. Turning the reply on
 * first checks the period and the length of the text locally, then sends a complete set of
 * settings; turning it off sends only the flag. Both go through one private save, which merges an
 * accepted change into the value and leaves the value alone when the request fails.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AutoReplySettings } from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel, type SettingsValue } from '../SettingsModel.ts';

export const AutoReplyMaxLength = 2000;

type Data = { autoReplySettings: AutoReplySettings };
type SaveResult = EitherResult<{ reactiveValue: SettingsValue<Data>; msg?: string }>;

export class AutoReplyReactiveModel extends SettingsModel<Data> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: {
        autoReplySettings: {
          enabled: false,
          autoReplyContent: '',
          autoReplyBegin: 0,
          autoReplyEnd: 0,
          onlyReplyToContacts: false,
        },
      },
      async fetch() {
        const response = await deps.requestClient.request('SettingGeneralGetAutoReply', {});
        return response.applyOnOk(({ data }) => ({ autoReplySettings: data }));
      },
    });
  }

  async enableAutoReply(settings: AutoReplySettings): Promise<SaveResult> {
    const { autoReplyContent, autoReplyBegin, autoReplyEnd, onlyReplyToContacts } = settings;
    // An end equal to the beginning is refused too, so a period of 0 to 0 is an error.
    if (autoReplyEnd <= autoReplyBegin) {
      return err({
        code: GlobalErrCode.AUTO_REPLY_SET_AUTO_REPLY_FAILED_ENDTIME_IS_EARLIER,
        reason: 'The automatic reply must end after it begins.',
      });
    }
    // A text of 2000 passes and one of 2001 is refused. The length counts UTF-16 units, so most
    // emoji count as two or more.
    if (autoReplyContent.length > AutoReplyMaxLength) {
      return err({
        code: GlobalErrCode.AUTO_REPLY_SET_AUTO_REPLY_FAILED_REPLY_CONTENT_TOO_LONG,
        reason: `The automatic reply is longer than ${AutoReplyMaxLength} characters.`,
      });
    }
    return this.#save({
      enabled: true,
      autoReplyContent,
      autoReplyBegin,
      autoReplyEnd,
      onlyReplyToContacts,
    });
  }

  disableAutoReply(): Promise<SaveResult> {
    // The text, the period and the contacts option stay in the value, because the save merges this
    // single field into them.
    return this.#save({ enabled: false });
  }

  async #save(settings: Partial<AutoReplySettings>): Promise<SaveResult> {
    const requestJson = JSON.stringify(settings);
    const result = await this.deps.requestClient.request('SettingGeneralSetAutoReply', {
      requestJson,
    });
    if (result.isErr()) return result;
    const { data, msg } = result.value;
    // Later spreads win: the held settings, then what was sent, then what the service answered.
    this.commit({ autoReplySettings: { ...this.value.autoReplySettings, ...settings, ...data } });
    return ok({ reactiveValue: this.value, msg });
  }
}
