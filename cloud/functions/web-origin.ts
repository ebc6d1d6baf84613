import { settings } from '../settings';
import type { Context } from './function';

/** How guests reach the app, for the links and pictures in text messages and mails. */
export const webOriginOf = ({ functionsBase }: Pick<Context, 'functionsBase'>) => settings.webOrigin || new URL(functionsBase).origin;
