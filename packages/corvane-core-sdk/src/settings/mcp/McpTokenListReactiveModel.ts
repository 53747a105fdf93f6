import type { McpToken } from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

/** The access tokens for assistants, and the URL that assistants connect to. */
export class McpTokenListReactiveModel extends SettingsModel<{
  tokens: readonly McpToken[];
  url?: string;
}> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { tokens: [] },
      async fetch() {
        const response = await deps.requestClient.request('GetMcpTokens', {});
        return response.applyOnOk(({ tokens = [], url }) => ({ tokens, url }));
      },
    });
    this.follow({ McpTokenCreate: this.refresh, McpTokenDelete: this.refresh });
  }
}
