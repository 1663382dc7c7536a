const plain = (name: string) => name.toLowerCase().replace(/[_\s]/g, '');

/** The logical name, or nothing when it only repeats the physical one: "Cust No" says no more than CUST_NO. */
export function distinctLogicalName(logicalName: string, physicalName: string): string {
  return plain(logicalName) === plain(physicalName) ? '' : logicalName.trim();
}
