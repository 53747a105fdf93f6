import { type ThemeConfig, theme } from 'antd';
import type { TokenSet } from 'corvane-design-tokens';

/** Says a token set in the terms of antd, so that its components look like the rest of the page. */
export function createAntdTheme(tokens: TokenSet): ThemeConfig {
  return {
    algorithm: tokens.colorScheme === 'dark' ? theme.darkAlgorithm : theme.defaultAlgorithm,
    token: {
      colorPrimary: tokens.colorPrimary,
      colorPrimaryHover: tokens.colorPrimaryHover,
      colorPrimaryActive: tokens.colorPrimaryActive,
      colorInfo: tokens.colorPrimary,
      colorLink: tokens.colorLinkPrimary,
      colorError: tokens.colorError,
      colorErrorText: tokens.colorTextError,
      colorSuccess: tokens.colorSuccess,
      colorWarning: tokens.colorWarning,

      colorText: tokens.colorTextPrimary,
      colorTextSecondary: tokens.colorTextSecondary,
      colorTextTertiary: tokens.colorTextTertiary,
      colorTextDisabled: tokens.colorTextDisabled,
      colorTextPlaceholder: tokens.colorTextTertiary,

      colorBgContainer: tokens.colorBackgroundContainer,
      colorBgElevated: tokens.colorBackgroundElevated,
      colorBgLayout: tokens.colorBackgroundLayout,
      colorBgSpotlight: tokens.tooltipColorBackground,
      colorBorder: tokens.colorBorderPrimary,
      colorBorderSecondary: tokens.colorBorderFourth,
      colorSplit: tokens.colorLineLight,
      // The library's name for the colour of the focus ring.
      colorPrimaryBorder: tokens.colorLinkPrimary,
      lineWidthFocus: 2,
      controlItemBgHover: tokens.colorOverlayHover,
      controlItemBgActive: tokens.colorPrimary3,
      controlItemBgActiveHover: tokens.colorPrimary3,

      fontFamily: tokens.fontFamily,
      fontSize: Number.parseFloat(tokens.fontSizeM),
      fontSizeSM: Number.parseFloat(tokens.fontSizeS),
      fontSizeLG: Number.parseFloat(tokens.fontSizeL),
      borderRadius: Number.parseFloat(tokens.radiusSecondary),
      borderRadiusSM: Number.parseFloat(tokens.radiusTertiary),
      borderRadiusLG: Number.parseFloat(tokens.radiusPrimary),
      boxShadow: tokens.boxShadowM,
      boxShadowSecondary: tokens.boxShadowM,
      boxShadowTertiary: tokens.boxShadowS,

      // Short animations: an all-day tool should respond at once.
      motionUnit: 0.06,
    },
    components: {
      Button: { primaryShadow: 'none', defaultShadow: 'none', dangerShadow: 'none' },
      // The error colour itself is too pale for text.
      Dropdown: {
        colorError: tokens.colorTextError,
        colorTextLightSolid: tokens.colorBackgroundElevated,
      },
      Menu: {
        itemSelectedColor: tokens.menuColorTextDefault,
        dangerItemColor: tokens.colorTextError,
      },
      Tabs: { itemSelectedColor: tokens.menuColorTextDefault },
      // Wide enough for most email addresses, which break badly.
      Tooltip: { colorTextLightSolid: tokens.tooltipTextColorPrimary, maxWidth: 320 },
    },
  };
}
