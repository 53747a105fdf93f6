/*
 * Reads the environment once, when the module is first imported. The constants keep those values
 * even if the bridge appears or changes later.
 */
import { ENV_ENUM } from './enums.ts';
import { getENV } from './environment.ts';

const { platform, ...environment } = getENV();

export const ios = platform === ENV_ENUM.IOS;
export const android = platform === ENV_ENUM.ANDROID;
export const pc = platform === ENV_ENUM.PC;
export const harmony = platform === ENV_ENUM.HARMONY;
/** The page doesn't run in the messaging product. */
export const other = platform === ENV_ENUM.NOT_IN_PALLWICK;
export const { language, version } = environment;
