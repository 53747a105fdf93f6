/*
 * Registers host functions with `pallSdk` by name and exports a caller for each. Registration
 * happens when the module loads, before a caller can run; a call then passes the name and its
 * parameters to `invokeAPI`. The registrations differ by platform in version and in the defaults
 * attached as `paramsDeal`.
 */
import type { ApiRegistration } from './createPallwickSdk.ts';
import { pallSdk } from './pallSdk.ts';

/**
 * The caller's values win: the toast defaults with { text: 'Hi' } give { text: 'Hi', duration: 3,
 * delay: 0 }. The merge is shallow, and a key given as undefined replaces its default too.
 */
const withDefaults = (defaults: object) => (params: object) => ({ ...defaults, ...params });

function registerApi(name: string, registration: ApiRegistration) {
  pallSdk.setAPI(name, registration);
  return (params: object = {}): Promise<unknown> => pallSdk.invokeAPI(name, params);
}

const openLinkDefaults = withDefaults({ credible: true, showMenuBar: true });

/**
 * The mark before the call lets a bundler drop the registration together with an export that
 * nobody uses.
 */
export const openLink$ = /* @__PURE__ */ registerApi('biz.util.openLink', {
  harmony: { vs: '7.0.0' },
  pc: { vs: '2.7.0' },
  ios: { vs: '2.4.0', paramsDeal: openLinkDefaults },
  android: { vs: '2.4.0', paramsDeal: openLinkDefaults },
});

const alertDefaults = withDefaults({ title: '', buttonName: '确定' });

export const alert$ = /* @__PURE__ */ registerApi('device.notification.alert', {
  harmony: { vs: '7.0.0' },
  pc: { vs: '2.5.0' },
  ios: { vs: '2.4.0', paramsDeal: alertDefaults },
  android: { vs: '2.4.0', paramsDeal: alertDefaults },
});

const confirmDefaults = withDefaults({ title: '', buttonLabels: ['确定', '取消'] });

export const confirm$ = /* @__PURE__ */ registerApi('device.notification.confirm', {
  harmony: { vs: '7.0.0' },
  pc: { vs: '2.5.0' },
  ios: { vs: '2.4.0', paramsDeal: confirmDefaults },
  android: { vs: '2.4.0', paramsDeal: confirmDefaults },
});

/** Android hosts know two durations only: up to 3 seconds, and longer. */
const toastDefaults = withDefaults({ text: 'toast', duration: 3, delay: 0 });

export const toast$ = /* @__PURE__ */ registerApi('device.notification.toast', {
  harmony: { vs: '7.0.0', paramsDeal: toastDefaults },
  pc: { vs: '2.5.0', paramsDeal: toastDefaults },
  ios: { vs: '2.4.0', paramsDeal: toastDefaults },
  android: { vs: '2.4.0', paramsDeal: toastDefaults },
});
