/*
 * Joins the admin functions into one `Backend`; the shorthand keys mean that renaming an import
 * renames its key.
 */
import type { Backend } from '../function';
import { shopMembers } from './members/shop-members';
import { notiSoundCheck } from './noti-sound-check';
import { registerNewUser } from './register-new-user';
import { textCompletion } from './text-ai';

export const admin: Backend = { functions: { notiSoundCheck, registerNewUser, shopMembers, textCompletion } };
