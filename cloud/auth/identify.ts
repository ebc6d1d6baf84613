import type { Identify } from '../caller';
import { CloudError } from '../errors';
import { isFromThisMachine } from '../http';
import type { CheckProject } from '../projects';
import type { Accounts } from './accounts';

export const identifyBy =
  (accounts: Accounts, checkProject: CheckProject, ownerToken: boolean): Identify =>
  (authorization, project, request) => {
    checkProject(project);
    if (!authorization) return { kind: 'guest' };
    // The SDK's storage client has a scheme of its own.
    const token = /^(?:Bearer|Firebase) (\S+)$/i.exec(authorization)?.[1] ?? '';
    if (ownerToken && token === 'owner' && isFromThisMachine(request)) return { kind: 'owner' };
    const claims = accounts.verify(project, token);
    if (!claims) throw new CloudError('UNAUTHENTICATED', 'The sign-in token is not valid or has expired.');
    return { kind: 'user', uid: claims.sub, claims };
  };
