/*
 * Renders a page with a navigation column and one section of specimens beside it, under a light or
 * dark theme. The address drives the state: the hash picks the section, and the query holds the
 * scheme and the language. Links change the hash, which comes back through an event listener,
 * while the two controls write the query themselves and then update React or the app's language.
 */
import { Segmented, Select } from 'antd';
import { KitThemeProvider } from 'corvane-component';
import { dark, tokens } from 'corvane-design-tokens';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import { useEffect, useState } from 'react';
import styled from 'styled-components';
import { CorVaneGlobalStyle } from '#web/components/index.ts';
import { useAppLanguage } from '#web/hooks/index.ts';
import { sections } from './sections.ts';

const Page = styled.div`
  display: grid;
  grid-template-columns: 208px 1fr;
  min-height: 100vh;

  @media (max-width: 720px) {
    grid-template: auto 1fr / minmax(0, 1fr);
  }
`;

/**
 * The column stays in view and scrolls by itself while the content moves. On narrow screens it
 * becomes a normal block above the content, with its links flowing in lines.
 */
const Navigation = styled.nav`
  position: sticky;
  top: 0;
  box-sizing: border-box;
  height: 100vh;
  overflow-y: auto;
  padding: 20px 12px;
  border-right: 1px solid ${({ theme }) => theme.colorLineLight};
  background: ${({ theme }) => theme.colorBackgroundContainer};

  a {
    display: block;
    margin-top: 2px;
    padding: 5px 12px;
    border-radius: ${({ theme }) => theme.radiusSecondary};
    color: ${({ theme }) => theme.colorTextSecondary};
    text-decoration: none;
  }

  a:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  a[aria-current] {
    color: ${({ theme }) => theme.colorTextPrimary};
    background: ${({ theme }) => theme.colorBackgroundCheckedDefault};
    font-weight: 500;
  }

  @media (max-width: 720px) {
    position: static;
    height: auto;
    border: 0;

    a {
      display: inline-block;
    }
  }
`;

/**
 * A grid item is by default no narrower than its content; a minimum of 0 lets wide specimens
 * shrink or wrap instead of stretching the column.
 */
const Content = styled.main`
  min-width: 0;
  padding: 24px clamp(12px, 2.5vw, 32px);

  h1 {
    margin: 0 0 24px;
    font-size: ${({ theme }) => theme.fontSizeXXL};
    font-weight: 600;
  }

  h2 {
    margin: 0 0 12px;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }
`;

/**
 * The keys double as the values of the scheme parameter, and the Scheme type follows from them.
 */
const schemes = { light: tokens, dark };
type Scheme = keyof typeof schemes;

function readScheme(): Scheme {
  // A missing or unknown value gives the light scheme.
  return new URLSearchParams(location.search).get('scheme') === 'dark' ? 'dark' : 'light';
}

function keepInAddress(name: string, value: string) {
  // Starting from the full current address keeps the hash and the other parameters, so changing
  // the scheme does not lose the section.
  const url = new URL(location.href);
  url.searchParams.set(name, value);
  // Replacing the entry neither reloads the page nor adds a step to the Back button.
  history.replaceState(null, '', url);
}

function useSectionId() {
  const [hash, setHash] = useState(location.hash);
  useEffect(() => {
    const update = () => setHash(location.hash);
    addEventListener('hashchange', update);
    // Removal needs the same function object that was added, hence the named constant.
    return () => removeEventListener('hashchange', update);
  }, []);
  // "#menus" becomes "menus", and an empty hash stays empty.
  return hash.slice(1);
}

/** Every piece of the kit in every state; the URL keeps section, scheme and language. */
export function Gallery() {
  // The function is passed, not called, so React reads the address for the first render only;
  // later changes come through changeScheme.
  const [scheme, setScheme] = useState(readScheme);
  const id = useSectionId();
  // An empty or unknown hash falls back to the first section. With no sections at all this is
  // undefined, which the rendering below checks for.
  const current = sections.find((section) => section.id === id) ?? sections[0];

  const { current: appLanguage, changeAppLanguage } = useAppLanguage();

  const changeScheme = (next: Scheme) => {
    keepInAddress('scheme', next);
    setScheme(next);
  };
  const changeLanguage = (next: string) => {
    keepInAddress('language', next);
    // The returned value is deliberately not awaited; the Select shows the new language once the
    // hook reports it.
    void changeAppLanguage(next);
  };

  // The section is keyed by its id, so moving to another one mounts it afresh and leaves no state
  // behind.
  return (
    <KitThemeProvider tokens={schemes[scheme]}>
      <CorVaneGlobalStyle />
      <Page>
        <Navigation>
          <Segmented<Scheme>
            block
            value={scheme}
            onChange={changeScheme}
            options={[
              { value: 'light', label: 'Light' },
              { value: 'dark', label: 'Dark' },
            ]}
          />
          <Select
            aria-label="Language"
            value={appLanguage.language.key}
            onChange={changeLanguage}
            options={CorvaneLocalSupportedLangs.map(({ key, name }) => ({
              value: key,
              label: name,
            }))}
            style={{ width: '100%', margin: '8px 0 16px' }}
          />
          {sections.map((section) => (
            <a
              key={section.id}
              href={`#${section.id}`}
              aria-current={section === current ? 'page' : undefined}
            >
              {section.title}
            </a>
          ))}
        </Navigation>
        <Content>
          {current && (
            <>
              <h1>{current.title}</h1>
              <current.Section key={current.id} />
            </>
          )}
        </Content>
      </Page>
    </KitThemeProvider>
  );
}
