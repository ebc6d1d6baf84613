export { ShopMembers, tellMembersFailure } from './shop-members';
