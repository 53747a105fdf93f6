import type { CustomDetector, DetectorOptions } from 'i18next-browser-languagedetector';

const detectors: CustomDetector[] = [];
let options: DetectorOptions = {};

/** Further ways to detect the language. They count for translations that are created later. */
export const detectorRegistry = {
  addDetector: (detector: CustomDetector) => void detectors.push(detector),
  getDetectors: (): readonly CustomDetector[] => detectors,
  setOptions: (newOptions: DetectorOptions) => {
    options = newOptions;
  },
  getOptions: () => options,
};
