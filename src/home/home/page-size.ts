/** How many orders or deliveries a list starts with, and how many "See more" adds. */
export const PAGE_SIZE = 4;
