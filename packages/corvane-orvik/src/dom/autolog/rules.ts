/*
 * Holds the built-in rules that decide whether an element is logged and under which feature. Each
 * rule's `match` picks an element and its `action` answers with fields, plus flags that continue,
 * refuse or restart the chain. The container and mark rules read attributes, and the mark rule may
 * send the run back to a marked ancestor. The image and input rules fill in what a mark left open.
 */
import type { AutologConfig, Mark, Rule, RuleAnswer, RulePlugin } from './types.ts';

/** Reads a query string. */
export const parse = (query: string): Record<string, string> =>
  Object.fromEntries(new URLSearchParams(query));

/** Reads the attribute that `autoLogTarget` of the page writes. */
export function autologPropsHandler(value: string): Mark {
  // 'key=save&clk=false&text=Hi' becomes text 'Hi', clk 'false' and extra { key: 'save' }. `exp`
  // and `whole` are taken out so that they don't travel as extra fields.
  const { text, clk, exp: _exp, whole: _whole, ...extra } = parse(value);
  return { ...(text && { text }), ...(clk && { clk }), extra };
}

/**
 * The first name with a non-empty value wins; an empty attribute counts as absent.
 */
function getAttribute(element: Element, names: readonly string[]): [value: string, name: string] {
  for (const name of names) {
    const value = element.getAttribute(name);
    if (value) return [value, name];
  }
  return ['', ''];
}

/** An element's mark; undefined without one. */
export function getContainerAutolog(element: Element, config: AutologConfig): Mark | undefined {
  const [value, name] = getAttribute(element, config.autologProps);
  const mark = value ? config.autologPropsHandler(value, name) : {};
  return Object.keys(mark).length > 0 ? mark : undefined;
}

/** Names the area that the element is in. */
export const containerRule: Rule = {
  match: ({ source }) => source,
  action({ source, target, config, info, logType }) {
    const element =
      target !== source
        ? target
        : info.reversedDOMArray.find((one) => getAttribute(one, config.containerProps)[0]);
    const [container] = element ? getAttribute(element, config.containerProps) : [''];
    // A container that is itself exposed and has no mark is reported under its own name, and the
    // chain ends there. With a mark, the mark rule describes it instead.
    const isContainerSeen = logType === 'EXP' && element === source;
    if (isContainerSeen && container && !getContainerAutolog(source, config)) {
      return { container, text: container, feature: 'custom', xpath: info.xpath };
    }
    return { container, __continue: true };
  },
};

/** Reports an element as its mark says, and decides whether a click counts. */
export const dataAutoLogRule: Rule = {
  // The innermost mark wins. One with `whole=false` is passed over unless its own element was
  // pressed, and the search goes on outwards. Without a mark the source itself is returned, so the
  // action still runs and can refuse the click.
  match: ({ source, config, info }) =>
    info.reversedDOMArray.find((element) => {
      const [value] = getAttribute(element, config.autologProps);
      return value && (element === source || parse(value).whole !== 'false');
    }) ?? source,
  action({ source, target, config, logType, isByManual }): RuleAnswer {
    // Starting again from the marked element makes the path, container and text its own, not those
    // of the child that was pressed.
    if (target !== source) return { __restart: true };
    const mark = getContainerAutolog(source, config);
    // Exposures and manual calls skip these checks. For other clicks `clk=false` refuses in every
    // mode, 'auto' needs some mark, and 'manual' needs `clk=true`.
    if (logType === 'CLK' && !isByManual) {
      const isRefused =
        mark?.clk === 'false' ||
        (config.click === 'auto' && !mark) ||
        (config.click === 'manual' && mark?.clk !== 'true');
      if (isRefused) return { __break: true };
    }
    const { feature, text, xpath, extra = {} } = mark ?? {};
    // A mark with its own text or feature is final. Otherwise 'custom' is provisional, and a later
    // rule may replace it.
    return {
      feature: feature ?? 'custom',
      ...(text && { text }),
      ...(xpath && { xpath }),
      ...(Object.keys(extra).length > 0 && { extra }),
      __continue: !text && !feature,
    };
  },
};

export const imageElementRule: Rule = {
  match: ({ source }) => (source instanceof HTMLImageElement ? source : undefined),
  action({ target, info }) {
    // The cursor is inherited, so a pointer set on an ancestor makes the image pressable too.
    const isPressable = getComputedStyle(target).cursor === 'pointer';
    const feature = isPressable ? 'icon-button' : 'image';
    return {
      text: target.getAttribute('alt') ?? '',
      feature: info.reversedTagNameArray.includes('a') ? 'link' : feature,
    };
  },
};

/** Never reads what was typed. */
export const inputTextareaElementRule: Rule = {
  match: ({ source }) => (source.matches('input, textarea') ? source : undefined),
  action({ target }) {
    const type = target.getAttribute('type')?.trim().toLowerCase();
    if (type === 'text' || type === 'password')
      return { feature: type, placeholder: target.getAttribute('placeholder') ?? '' };
    if (type === 'submit' || type === 'button') {
      // The value of these types is the caption of the button, not something typed.
      const { value } = target as HTMLInputElement;
      return { feature: 'button', ...(value && { text: value }) };
    }
    // Without a `type` attribute the tag name stands in: 'input' or 'textarea'.
    return { feature: type || target.tagName.toLowerCase() };
  },
};

/**
 * The container rule has to precede the mark rule, which can end the chain before the container is
 * known.
 */
export const builtInRules: RulePlugin = {
  name: 'built-in',
  prioritizedRules: [containerRule, dataAutoLogRule],
  rules: [imageElementRule, inputTextareaElementRule],
};
