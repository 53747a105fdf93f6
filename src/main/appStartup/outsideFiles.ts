import type { OutsideFile } from '#common/customConfig/index.ts';
import { telemetryAddresses } from './createTelemetry.ts';

const { recorder, surveys } = telemetryAddresses;

/** The URLs of the files of others that pages use, by the name that pages load them under. */
export const outsideFiles = {
  'recorder.js': recorder?.url,
  'surveys.js': surveys?.script.url,
  'surveys.css': surveys?.style.url,
};

/** What a page needs to load such a file. */
export const toPageFile = (name: keyof typeof outsideFiles, { integrity }: OutsideFile) => ({
  src: `/outside/${name}`,
  integrity,
});
