/** The account itself: its configuration, notices and connected applications. */
export interface AccountRequests {
  AccountAcceptSelfServiceDelegate(parameters: {
    ownerEmail: string;
    memberEmail: string;
  }): unknown;
  Features(parameters: { client: 'web' }): {
    features?: { featureKey: string; featureValue: string }[];
    /** They are from before, as the service can't be reached or hasn't responded since the start. */
    isKept?: boolean;
  };
  GetBannerNoticeList(parameters: { sceneType: 'USER_HOMEPAGE' }): {
    notices: { msg: { msg: string; msgParams?: { msgPlaceHolder: string } } }[];
  };
  GetBanStatus(parameters: Record<string, never>): { isBanned: boolean };
  GetMe(parameters: { $select: string }): Record<string, unknown>;
  GetWatermarkImage(parameters: Record<string, never>): { data?: string };
  GetWebMailNewFeatureInfo(parameters: Record<string, never>): {
    newFeature?: NewFeatureInfo | null;
  };
  WatermarkMailContent(parameters: { mailId: string; data: string }): { data?: string };
  GetLocationByIp(parameters: { ip: string }): { region?: string };
  GetOrganizationSettings(parameters: { $select: string }): OrganizationSettings;
  GetSsoTicket(parameters: { appId: string }): { ssoTicket: string };
  GetVipCustomerServiceId(parameters: Record<string, never>): { token: string };
  GrayConfig(parameters: { client: 'web' }): GrayConfigResponse;
  ReportUserBehavior(parameters: Readonly<Record<string, unknown>>): unknown;
  TranslatorDetectLanguage(parameters: { text: string }): { language?: string };
  TranslatorListLanguages(parameters: Record<string, never>): {
    languages?: { language: string; name: string }[];
  };
  TranslatorTranslate(parameters: {
    body: string;
    isHtml: boolean;
    sourceLanguage: string;
    targetLanguage: string;
  }): { translatedBody: string };
}

/** What the service has switched on for some accounts only. */
export interface GrayConfigResponse {
  grayItems?: { grayKey: string; grayValue?: string }[];
}

/** The service's latest announcement of new features. */
export interface NewFeatureInfo {
  version: string;
  url: string;
  autoPopup: boolean;
}

export interface OrganizationSettings {
  showAliasesInContactSearch?: boolean;
}
