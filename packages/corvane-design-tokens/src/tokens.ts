/** The default set: every key that styles read, with its value in the light standard look. */
export const tokens = {
  // The scheme that the browser's own parts (scroll bars, date pickers) follow: light or dark.
  colorScheme: 'light',
  fontFamily:
    "'Inter Variable', 'Noto Sans', 'Segoe UI', system-ui, 'PingFang SC', 'Noto Sans CJK SC', 'Noto Sans Thai', sans-serif",

  // Primary colour
  colorPrimary: '#4361D8',
  colorPrimary2: 'rgba(67, 97, 216, 0.48)',
  colorPrimary3: 'rgba(67, 97, 216, 0.12)',
  colorPrimaryHover: '#3753C4',
  colorPrimaryActive: '#2D46AB',
  colorPrimaryDisabled: 'rgba(67, 97, 216, 0.24)',
  colorLink: '#3A57CC',
  colorLinkPrimary: '#3A57CC',
  colorTextLink: '#3A57CC',

  // Text
  colorTextPrimary: '#1B1F26',
  colorTextSecondary: '#4C535E',
  colorTextTertiary: '#666E7A',
  colorTextDisabled: '#A6ADB8',
  colorTextImportantPrimary: '#C62F2B',
  colorTextImportantSecondary: '#4361D8',
  colorTextError: '#C62F2B',
  colorTextErrorPrimary: '#C62F2B',
  colorTextSuccess: '#18784A',
  colorTextPass: '#18784A',
  colorTextPassPrimary: '#18784A',
  colorTextWarn: '#9A5600',

  // States
  colorError: '#D93F3A',
  colorSuccess: '#1F9D61',
  colorWarning: '#D98207',
  colorWarning2: 'rgba(217, 130, 7, 0.48)',
  colorNormal: '#18784A',
  colorNormal3: 'rgba(31, 157, 97, 0.12)',
  colorOrange1: '#9A5600',
  colorOrange3: 'rgba(217, 130, 7, 0.12)',
  colorProgressStroke: '#4361D8',
  iconColorWarnSecondary: '#D98207',

  // Surfaces
  colorBackgroundDefault: '#FFFFFF',
  colorBackgroundContainer: '#FFFFFF',
  colorBackgroundContainerSecondary: '#F7F8FA',
  colorBackgroundSecondary: '#F7F8FA',
  colorBackgroundElevated: '#FFFFFF',
  colorBackgroundLayout: '#F2F4F8',
  colorBackgroundLayoutVerticalTabs: '#E8EBF2',
  colorBackgroundHoverPrimary: 'rgba(34, 44, 66, 0.05)',
  colorBackgroundHoverSecondary: 'rgba(34, 44, 66, 0.07)',
  colorBackgroundHoverTertiary: 'rgba(34, 44, 66, 0.03)',
  colorBackgroundCheckedDefault: 'rgba(62, 86, 150, 0.12)',
  colorBackgroundTagPrimary: '#EDF0F5',
  colorBackgroundTagActivePrimary: '#D9E0F9',
  colorTagActivePrimary: '#2A419F',
  colorOverlayHover: 'rgba(34, 44, 66, 0.07)',
  colorOverlayPress: 'rgba(34, 44, 66, 0.12)',

  // Lines and borders
  colorLineLight: 'rgba(34, 44, 66, 0.08)',
  colorBorderPrimary: '#CFD5DF',
  colorBorderSecondary: '#DFE3EA',
  colorBorderFourth: '#E8EBF0',
  colorBorderFifth: '#F0F2F5',

  // Type, space, corners and shadows
  fontSizeS: '12px',
  fontSizeM: '14px',
  fontSizeML: '15px',
  fontSizeL: '16px',
  fontSizeXL: '18px',
  fontSizeXXL: '22px',
  spaceM: '8px',
  spaceL: '12px',
  spaceXXL: '24px',
  radiusTertiary: '4px',
  radiusSecondary: '6px',
  radiusPrimary: '8px',
  boxShadowS: '0 1px 2px rgba(26, 34, 54, 0.08), 0 2px 6px rgba(26, 34, 54, 0.06)',
  boxShadowM: '0 2px 6px rgba(26, 34, 54, 0.08), 0 8px 24px rgba(26, 34, 54, 0.14)',
  shadowPrimary: '0 2px 6px rgba(26, 34, 54, 0.08), 0 8px 24px rgba(26, 34, 54, 0.14)',

  // Header and its search box, which also stands on the light headers of other sets
  headerColorBackground: '#2B3A67',
  headerIconColor: 'rgba(255, 255, 255, 0.86)',
  headerIconButtonHoverBackgroundColor: 'rgba(255, 255, 255, 0.14)',
  headerTagBackgroundColor: 'rgba(255, 255, 255, 0.2)',
  headerTagBackgroundHoverColor: 'rgba(255, 255, 255, 0.32)',
  headerTagColor: '#fff',
  globalSearchTextDefault: 'rgba(255, 255, 255, 0.76)',
  globalSearchTextActive: '#fff',
  globalSearchIconColor: 'rgba(255, 255, 255, 0.76)',
  globalSearchIconColorActive: '#fff',
  globalSearchBorderColor: 'rgba(255, 255, 255, 0.16)',
  globalSearchBorderColorActive: 'rgba(255, 255, 255, 0.56)',
  globalSearchBackground: 'rgba(126, 134, 142, 0.16)',
  globalSearchBackgroundHover: 'rgba(126, 134, 142, 0.28)',

  // Menus, tabs and tooltips
  menuColorTextDefault: '#4361D8',
  menuActiveItemColorBackground: 'rgba(34, 44, 66, 0.07)',
  tabMenuItemWith: '160px',
  tooltipTextColorPrimary: '#fff',
  tooltipColorBackground: '#2A303B',

  // Buttons and switches
  buttonColorDefaultText: '#3A414C',
  buttonColorSecondaryText: '#4C535E',
  buttonColorDefaultHoverBackground: 'rgba(34, 44, 66, 0.07)',
  buttonColorDefaultActiveBackground: 'rgba(34, 44, 66, 0.12)',
  buttonColorDefaultDisabledText: '#A6ADB8',
  buttonColorDangerDisabledText: '#E3A3A1',
  switchColorCheckedDefault: '#4361D8',
  switchColorCheckedHover: '#3753C4',

  // Single features
  aiReplyButtonColorBackground: '#F0EEFE',
  aiReplyButtonColorBackgroundHover: '#E3DFFD',
  editorProofreadingGrammarUnderlineColor: '#D93F3A',
  editorProofreadingClarityUnderlineColor: '#4361D8',
  mailGroupAvatarBackgrounColor: '#DCE3F8',
  mailGroupAvatarColor: '#3A57CC',
  newMailNotificationBackground: '#E6EBFB',
  newMailNotificationTextColor: '#2F48B0',
  previewHeaderColorBackground: '#20252E',
  previewHeaderColorText: '#F2F4F8',
  signatureTipsBackgroundColor: '#E6EBFB',
  signatureTipsTextColor: '#2F48B0',

  // Widths of the settings pages, which page code may replace per language
  antiSpamSettingSelectWidth: '200px',
  sendReceiveSettingSelectWidth: '200px',
  settingNavigationDefaultWidth: '200px',
  settingListDefaultWidth: '280px',
} as const;

/** The name of a visual value. */
export type TokenKey = keyof typeof tokens;

/** One theme: a CSS value for every key. */
export type TokenSet = Readonly<Record<TokenKey, string>>;
