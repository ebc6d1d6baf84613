import type { LocalCloud } from '../server';

export const signIns: { role: string; email: string; password: string; phone: string }[] = [];

export async function seed(cloud: LocalCloud, project: string) {
  await Promise.all(signIns.map(signIn => cloud.accounts.create(project, signIn)));
}
