/*
 * Answers the analytics tools' messages and inserts the renderer that they name, if the settings
 * know it. Both ways have two steps: the tool announces itself and gets a reply, then it sends the
 * renderer's URL. One serves a parent frame, the other an extension's iframe, which also gets a
 * one-time handshake within the page's own window.
 */
import {
  initMessager,
  MessageRequestType,
  MessageResponseType,
  type Messager,
} from './messages.ts';
import { type AdataSettings, insertRenderer, pageFlags } from './renderer.ts';

/** Lets an analytics container that shows the page in a frame load its renderer. */
export function loadAdata(settings: AdataSettings, parentWindow: Window = window.parent): void {
  // A page that isn't in a frame is its own parent.
  if (parentWindow === window) return;
  pageFlags._orvik_autolog_adata_loader_ = true;
  const messager: Messager = initMessager({
    self: window,
    target: parentWindow,
    // Any site might frame the page, so the right window isn't enough: its origin must be listed
    // too.
    isExpected: ({ source, origin }) =>
      source === parentWindow && settings.containerOrigins.includes(origin),
    onMessage({ type, payload }, { origin }) {
      if (type === MessageRequestType.IN_YLM_CONTAINER) {
        messager.send({ type: MessageResponseType.READY_TO_LOAD_BY_AUTOLOG }, origin);
      } else if (type === MessageRequestType.START_LOAD_TO_AUTOLOG) {
        // Listening ends before the URL is checked, so a refused renderer gets no second try.
        messager.destroy();
        insertRenderer(payload?.adataScriptUrl, settings);
      }
    },
  });
}

/**
 * Looked up at each use, because the iframe may be added after the listener.
 */
const getExtensionWindow = () =>
  document.querySelector<HTMLIFrameElement>('iframe#orvikAdataPluginIframe')?.contentWindow;

/** Lets the browser extension of the analytics tools load its renderer. */
export function loadPluginAdata(settings: AdataSettings): void {
  const messager: Messager = initMessager({
    self: window,
    target: getExtensionWindow,
    // The null check keeps a message without a source from matching an iframe that has no window.
    isExpected: ({ source, origin }) =>
      source !== null && source === getExtensionWindow() && origin === settings.extensionOrigin,
    onMessage({ type, payload }, { origin }) {
      if (type === MessageRequestType.PLUGIN_START) {
        messager.send({ type: MessageResponseType.READY_TO_LOAD_BY_AUTOLOG_TO_PLUGIN }, origin);
      } else if (type === MessageRequestType.START_LOAD_TO_AUTOLOG_FROM_PLUGIN) {
        // The flag is global, so messagers from other calls see it as well.
        if (pageFlags._orvik_autolog_adata_plugin_loader_) return;
        messager.destroy();
        const isInserted = insertRenderer(payload?.adataScriptUrl, settings);
        if (isInserted) pageFlags._orvik_autolog_adata_plugin_loader_ = true;
      }
    },
  });

  const handshake: Messager = initMessager({
    self: window,
    target: window,
    isExpected: ({ source }) => source === window,
    onMessage({ type }, { origin }) {
      if (type !== 'ORVIK_ADATA_PLUGIN_LOAD') return;
      // The reply comes back to this same window, where the type check and `destroy` keep it from
      // being answered.
      handshake.send({ type: 'HAS_ORVIK_AUTOLOG_TO_PLUGIN' }, origin);
      handshake.destroy();
    },
  });
}
