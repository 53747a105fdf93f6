import type { IStyleSheetManager } from 'styled-components';

type StylePlugin = NonNullable<IStyleSheetManager['stylisPlugins']>[number];

/**
 * Makes a plug-in for `StyleSheetManager` that confines the styles of all components below it to
 * one scope. A component's own class counts twice, so that it wins over the styles around it.
 */
export function createExtraScopeStylisPlugin(scope: string): StylePlugin {
  const plugin: StylePlugin = (element) => {
    if (element.type !== 'rule' || !Array.isArray(element.props)) return;
    // The steps of an animation look like selectors but are none.
    if (element.parent?.type.endsWith('keyframes')) return;
    element.props = element.props.map((selector) =>
      selector.startsWith(':root') ? selector : `${scope} ${selector.replace(/^\.[\w-]+/, '$&$&')}`,
    );
  };
  // The styling library takes no plug-in without a name, and keeps styles apart by it.
  return Object.defineProperty(plugin, 'name', { value: `scope-${scope}` });
}
