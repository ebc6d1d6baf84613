/** How an order reaches the guest, as stored in `orderinfo.pickup`; "pickup" is takeaway. */
export type OrderType = 'pickup' | 'dinein' | 'delivery';

/** The same three as settings, tables and menu items name them. */
export type ServiceType = 'takeaway' | 'dinein' | 'delivery';

export type ByServiceType<Value = boolean> = Partial<Record<ServiceType, Value | null>>;

export const serviceTypeOf = (type: OrderType): ServiceType => (type === 'pickup' ? 'takeaway' : type);
export const orderTypeOf = (type: ServiceType): OrderType => (type === 'takeaway' ? 'pickup' : type);

export const orderTypeNames: Record<OrderType, string> = { pickup: 'Takeaway', delivery: 'Delivery', dinein: 'Dine-in' };
