import * as sdk from 'firebase/firestore';
import type { ArrayChange, Deletion, Increment, ServerTime } from '#records';

// The SDK's own marks. It gives them all one type; here each has its own, so that it fits only the fields it is meant for.
export const serverTime = () => sdk.serverTimestamp() as unknown as ServerTime;
export const deleteField = () => sdk.deleteField() as unknown as Deletion;
export const increment = (by: number) => sdk.increment(by) as unknown as Increment;
export const arrayUnion = <Element>(...elements: Element[]) => sdk.arrayUnion(...elements) as unknown as ArrayChange<Element>;
export const arrayRemove = <Element>(...elements: Element[]) => sdk.arrayRemove(...elements) as unknown as ArrayChange<Element>;
