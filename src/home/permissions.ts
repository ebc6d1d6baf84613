import type { ShopPermission } from '#records';

const labels = {
  refundable: 'Refundable',
  checkReport: 'Sales Check',
  categorySetup: 'Category Setup',
  disablePOSAccess: 'Disable POS Access',
  rosterQR_generator: 'Roster QR Maker',
  hideRoster: 'Hide on Roster',
};

/** The permissions that have been given or refused, as developers see them. Older ones are stored as 1 and 0. */
export function listPermissions(permission: ShopPermission | null | undefined) {
  return (Object.keys(labels) as (keyof typeof labels)[])
    .filter(key => permission?.[key] != null)
    .map(key => ({ key, label: labels[key], on: Number(permission?.[key]) === 1 }));
}
