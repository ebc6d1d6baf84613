import type { Shop } from '#records';

/** The shop that a request is made for. Only the platform writes its `EFTPOS`. */
export interface Account {
  shopkey: string;
  terminals: Shop['EFTPOS'];
}
