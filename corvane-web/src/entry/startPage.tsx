import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { type PageParams, resolveAppViewParams } from '#common/pageParams/index.ts';
import type { AppLanguage } from '#web/hooks/index.ts';
import {
  createAppLanguageProvider,
  initMessageCatalogues,
  resolveSystemLanguage,
} from '#web/service/i18n/index.ts';
import { copySelection, dragSelection } from '#web/utils/copySelection.ts';
import { hideOwnPictures } from '#web/utils/dragPictures.ts';
import { BrokenPage } from './BrokenPage.tsx';

type Page<Params extends PageParams> = {
  /** The element that the page is rendered in. */
  container: Element;
  /** The page's own URL, which carries its parameters. */
  url: string;
  /** Whether the parameters have all that the page needs. */
  isParams: (value: unknown) => value is Params;
  changeAppLanguage: AppLanguage['changeAppLanguage'];
  render: (params: Params) => ReactNode;
};

/** Opens a page in the language that the main process chose; `render` renders what it shows. */
export function startPage<Params extends PageParams>({
  container,
  url,
  isParams,
  changeAppLanguage,
  render,
}: Page<Params>) {
  const params = readParams(url, isParams);
  const { language, supportedLangs } = params.isOk() ? params.value : getSystemLanguage();

  const catalogues = initMessageCatalogues({ language });
  const { AppLanguageProvider, syncExternalLanguage } = createAppLanguageProvider({
    language,
    supportedLanguages: supportedLangs,
    addCatalogue: catalogues.addCatalogue,
    changeCatalogueLanguage: catalogues.changeLanguage,
    changeAppLanguage,
  });

  if (params.isErr()) console.error('The page parameters cannot be read', params.value);
  removeUsedPreloads();
  document.addEventListener('copy', copyText);
  // First, as parts of the page may add to it.
  document.addEventListener('dragstart', dragText, { capture: true });
  // After all who add something to the drag.
  window.addEventListener('dragstart', hideOwnPictures);
  const root = createRoot(container);
  root.render(
    <AppLanguageProvider>
      {params.isOk() ? render(params.value) : <BrokenPage error={params.value} />}
    </AppLanguageProvider>,
  );
  return { syncExternalLanguage, dispose: () => root.unmount() };
}

const copyText = (event: ClipboardEvent) => copySelection(event);
const dragText = (event: DragEvent) => dragSelection(event);

/**
 * Every antd component that mounts searches the children of the head for its styles, and a few
 * hundred links to modules that are long loaded would slow that down.
 */
function removeUsedPreloads() {
  const isPreload = (target: EventTarget | null): target is HTMLLinkElement =>
    target instanceof HTMLLinkElement && target.rel === 'modulepreload';
  for (const link of [...document.head.children].filter(isPreload)) link.remove();
  document.head.addEventListener(
    'load',
    ({ target }) => {
      if (isPreload(target)) target.remove();
    },
    { capture: true },
  );
}

function readParams<Params>(
  url: string,
  isParams: (value: unknown) => value is Params,
): EitherResult<Params> {
  const params = resolveAppViewParams(url);
  if (params.isErr()) return params;
  if (isParams(params.value)) return ok(params.value);
  return err({
    code: GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_KEY_NOT_FOUND,
    reason: `The page parameters lack a field: ${JSON.stringify(params.value)}`,
  });
}

function getSystemLanguage(): PageParams {
  const { key } = resolveSystemLanguage({
    systemLanguage: navigator.language,
    supportedLanguages: CorvaneLocalSupportedLangs,
  });
  return { language: key, supportedLangs: CorvaneLocalSupportedLangs };
}
