// The selected sub-bill on paper and by mail.
import { askOnce } from '#ui';
import { partSuffix } from './rules/part-suffix';
import type { PayatshopPage } from './payatshop.page';
