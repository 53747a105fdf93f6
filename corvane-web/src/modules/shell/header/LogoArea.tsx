/*
 * Shows the logo in two forms: a plain image from the theme, and a button whose image, tooltip and
 * visibility the domain's configuration decides. For the button, a configured path wins; after it
 * come a bundled picture for the vertical-tabs layout, the official logo and the theme's logo, in
 * that order.
 */
import { CorVaneTooltip, focusRingCss, LazyPopup, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';
import { useApp, useDomainConfig, useFeatureSet, useIsUserSettingReady } from '#web/hooks/index.ts';
import { assetsResolver } from '#web/service/assets/index.ts';
import { useCurrentTheme, useThemeLogo } from '#web/service/theme/index.ts';

const productName = 'CorVane';

const Heading = styled.h1`
  display: flex;
  margin: 0;

  button {
    ${resetNativeButtonCss}
    ${focusRingCss}
    min-width: 0;
  }

  img {
    display: block;
    max-width: 100%;
    height: 28px;
    object-fit: contain;
  }
`;

/** The product's logo, for pages without an account. */
export function ProductLogo() {
  return (
    <Heading>
      <img src={useThemeLogo().themeLogoURL} alt={productName} draggable={false} />
    </Heading>
  );
}

/** The organisation's logo, which leads back to the mail list. A blank path hides it. */
export function LogoArea() {
  const isReady = useIsUserSettingReady();
  const path = useDomainConfig('pageLogoVersion5Path');
  const prompt = useDomainConfig('pageLogoPrompt');
  const { moduleLayoutMode, officialLogoURL, brandName = productName } = useFeatureSet();
  const { isDarkMode, themeLogoURL } = useCurrentTheme();
  const { showMailList } = useApp().mail;
  // This return comes after every hook, since React needs the same hook calls on each render. An
  // undefined path passes the test and leads to the fallback, while '' or ' ' hides the logo.
  if (!isReady || path?.trim() === '') return null;

  // In dark mode the vertical-tabs layout takes ent_light.png, otherwise ent_dark.png. In other
  // layouts an empty officialLogoURL also gives way to the theme's logo.
  const fallback =
    moduleLayoutMode === 'v2-vertical-tabs'
      ? assetsResolver.resolve(`image/logo/ent_${isDarkMode ? 'light' : 'dark'}.png`)
      : officialLogoURL || themeLogoURL;
  return (
    <Heading>
      <LazyPopup
        opensOn="hover"
        renderPopup={(anchor) => (
          <CorVaneTooltip title={prompt} placement="bottom">
            {anchor}
          </CorVaneTooltip>
        )}
      >
        <button type="button" onClick={() => showMailList?.()}>
          <img src={path ?? fallback} alt={prompt || brandName} draggable={false} />
        </button>
      </LazyPopup>
    </Heading>
  );
}
