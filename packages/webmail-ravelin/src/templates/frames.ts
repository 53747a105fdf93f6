import { attribute, runtime, type Template } from './runtime.ts';

// Fields marked as markup are inserted unescaped: only sanitized content may reach them.

export interface IframeValues {
  iframeCls?: string;
  iframeName?: string;
  iframeStyle?: string;
  /** False or 0 switches scrolling off. */
  scroll?: unknown;
}

export const iframeTpl: Template<IframeValues> = (values = {}) => {
  const { iframeCls, iframeName, iframeStyle, scroll } = values;
  const attributes = [
    attribute('class', iframeCls ? `e_iframe ${iframeCls}` : 'e_iframe'),
    attribute('frameBorder', '0'),
    attribute('allowTransparency', 'true'),
    attribute('name', iframeName),
    attribute('style', iframeStyle),
    attribute('scrolling', scroll === false || scroll === 0 ? 'no' : ''),
  ];
  return `<iframe${attributes.join('')}></iframe>`;
};

export interface EditableFrameDocValues {
  htmlStyle?: string;
  htmlLang?: string;
  /** Markup. */
  styleContent?: string;
  stylePath?: string;
  /** Markup. */
  extraHeadContent?: string;
  contentEditable?: boolean;
  bodyStyle?: string;
}

const contentTypeMeta = '<meta http-equiv="Content-Type" content="text/html;charset=UTF-8">';

// A line break after the body would become a part of it.
const bodyMarker = '<div id="body_initialized"></div>';

/** A document to write into an iframe. `body_initialized` tells that its body is there. */
export const editableFrameDocTpl: Template<EditableFrameDocValues> = (values = {}) =>
  joinLines('\n', [
    '<!DOCTYPE html>',
    `<html${attribute('style', values.htmlStyle)}${attribute('lang', values.htmlLang)}>`,
    '<head>',
    contentTypeMeta,
    styleElement(values.styleContent),
    styleLink(values.stylePath),
    values.extraHeadContent,
    '</head>',
    `<body${attribute('contentEditable', values.contentEditable === true ? 'true' : '')}${attribute('style', values.bodyStyle)}>${bodyMarker}</body></html>`,
  ]);

/** The wrapper of what a layer or dialog holds. */
export const componentWrapTpl: Template = () => '<div class="e_l_component_wrap"></div>';

const crLf = '\r\n';

/** `iframeTpl` for the frame of a mail body. */
export const localIframeTpl: Template<IframeValues> = (values) => `${iframeTpl(values)}${crLf}`;

export interface FrameDocValues {
  lang?: string;
  htmlStyle?: string;
  /** Markup. */
  styleContent?: string;
  /** Markup. */
  headContent?: string;
  stylePath?: string;
  bodyCls?: string;
  bodyStyle?: string;
  /** Markup. */
  bodyContent?: string;
}

/** The document of a mail body's frame. */
export const frameDocTpl: Template<FrameDocValues> = (values = {}) =>
  joinLines(crLf, [
    '<!DOCTYPE html>',
    `<html${attribute('lang', values.lang)}${attribute('style', values.htmlStyle)}>`,
    '<head>',
    contentTypeMeta,
    styleElement(values.styleContent),
    values.headContent,
    styleLink(values.stylePath),
    '</head>',
    `<body${attribute('class', values.bodyCls)}${attribute('style', values.bodyStyle)}>${values.bodyContent || ''}</body></html>`,
  ]);

export const clearDivTpl: Template = () =>
  `<div style="clear: both; font-size: 0; height: 1px; overflow: hidden;"></div>${crLf}`;

export const plainBodyTpl: Template = () =>
  `<div class="node_plain_body" style="display: none; overflow: hidden;"></div>${crLf}`;

export const nodePreviewTpl: Template = () =>
  joinLines(crLf, [
    `<b class="e_i e_i_b32 e_i_b_hover e_i_close" style="position: absolute; top: 0; right: 0; background: #fff;" _clk="close" title='${runtime.escape(runtime.getMessage('misctext.close'))}'></b>`,
    '<div class="e_l_component_wrap e_scroll e_scroll_auto node_preview_iframe"></div>',
    '',
  ]);

function styleElement(content: string | undefined): string | undefined {
  return content && `<style type="text/css">${content}</style>`;
}

function styleLink(path: string | undefined): string | undefined {
  return path && `<link rel="stylesheet" type="text/css"${attribute('href', path)}>`;
}

/** Leaves out parts without a value; an empty text ends with a line break. */
function joinLines(lineBreak: string, lines: (string | undefined)[]): string {
  return lines.filter((line) => line !== undefined).join(lineBreak);
}
