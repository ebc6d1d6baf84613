import { InjectionToken, type Type } from '@angular/core';

/** The developer menu's tools that read or write the database across shops. */
export abstract class DeveloperTools {
  abstract copyShop(): unknown;
  abstract menuImageRefCleaner(): unknown;
  abstract dupcatCheck(showResult: boolean): unknown;
  abstract surchargeAppliedShop(): unknown;
  abstract surchargeAppliedShopByDay(): unknown;
  abstract noSurchargeShopByDay(): unknown;
  abstract check_tableOrderPayMode(): unknown;
  abstract check_noOfTables(listTables: boolean): unknown;
}

type DeveloperToolsLoader = () => Promise<Type<DeveloperTools>>;

/** The tools belong to the menu catalogue, which stands above the root; the application module says where to fetch them. */
export const loadDeveloperTools = new InjectionToken<DeveloperToolsLoader>('loadDeveloperTools');
