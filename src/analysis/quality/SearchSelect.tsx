import { Select, type SelectProps } from '@/ui/kit';

/** A list to choose from, searched by what its entries are called: their ids don't count. */
export const SearchSelect = <Option,>(props: SelectProps<Option>) => (
  <Select
    size="xs"
    isClearable
    noOptionsMessage={() => '검색 결과 없음'}
    filterOption={({ label }, search) => label.toLowerCase().includes(search.trim().toLowerCase())}
    {...props}
  />
);
