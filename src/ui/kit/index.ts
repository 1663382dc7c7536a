export { ActionLink } from './ActionLink';
export { Alert } from './Alert';
export { Avatar, type AvatarProps } from './Avatar';
export { Badge, type BadgeProps } from './Badge';
export { Blank, type BlankProps } from './Blank';
export { Button, type ButtonProps } from './Button';
export { Card, type CardProps } from './Card';
export { Checkbox, type CheckboxProps } from './Checkbox';
export { ClippedText } from './ClippedText';
export { CloseButton } from './CloseButton';
export { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog';
export { Container, type ContainerProps } from './Container';
export { ChartBox, type ChartBoxProps } from './charts/ChartBox';
export { WorldMap, type WorldMapProps } from './charts/WorldMap';
export { classNames, withOverrides } from './classNames';
export { colorName, resolveColor, shiftColorLevel } from './colors';
export { DangerQuestion, type DangerQuestionProps } from './DangerQuestion';
export { DataTable, type DataTableColumn, type DataTableProps } from './DataTable';
export { Dialog, type DialogProps } from './Dialog';
export { Drawer, type DrawerProps } from './Drawer';
export { Dropdown, type DropdownProps } from './Dropdown';
export { Calendar, type CalendarProps } from './dates/Calendar';
export { DatePicker, type DatePickerProps } from './dates/DatePicker';
export { RangeCalendar, type RangeCalendarProps } from './dates/RangeCalendar';
export { TimeInput, type TimeInputProps } from './dates/TimeInput';
export { FloatingBox, type FloatingBoxProps } from './FloatingBox';
export { FloatingPanel, type FloatingPanelProps } from './FloatingPanel';
export { Fold, type FoldProps } from './Fold';
export { FormContainer, type FormContainerProps, FormItem, type FormItemProps } from './FormItem';
export { followPointer, moveByHeader } from './followPointer';
export type { FormBinding } from './formBinding';
export { IconLabel, type IconLabelProps } from './IconLabel';
export { Input, type InputProps } from './Input';
export { InputGroup } from './InputGroup';
export { type KitConfig, KitConfigProvider, useKitConfig } from './kitConfig';
export * from './kitConstants';
export { AvatarLinesSkeleton, LinesSkeleton, RowsSkeleton } from './LinesSkeleton';
export { ListBox, type ListBoxProps } from './ListBox';
export { Loading, type LoadingProps } from './Loading';
export { LoadingOverlay } from './LoadingOverlay';
export { isPageCovered, LAYERS, layerAbove } from './layers';
export { Menu, type MenuProps } from './Menu';
export { MenuItem, type MenuItemProps } from './MenuItem';
export { Notification, type NotificationProps } from './Notification';
export { NumberBox, type NumberBoxProps } from './NumberBox';
export { OptionTile, type OptionTileProps } from './OptionTile';
export { Pagination, type PaginationProps } from './Pagination';
export { PasswordInput, type PasswordInputProps } from './PasswordInput';
export { Progress, type ProgressProps } from './Progress';
export { placeBelow, placeBeside, placeLeftOf } from './placeFloating';
export type { Placement } from './placeMenu';
export { placeClearOf } from './placePanel';
export { Question, type QuestionProps } from './Question';
export { Radio, type RadioProps } from './Radio';
export {
  CheckPart,
  ChoicePart,
  EnabledPart,
  ListPart,
  NumberPart,
  RadioPart,
  RecordBox,
  RecordForm,
  TextPart,
  useRecordPart,
} from './RecordForm';
export { ScrollBar, type ScrollBarProps } from './ScrollBar';
export { ScrollingRows } from './ScrollingRows';
export { Segment, type SegmentProps } from './Segment';
export { Select, type SelectProps } from './Select';
export { Skeleton, type SkeletonProps } from './Skeleton';
export { Spinner } from './Spinner';
export { type Status, StatusIcon } from './StatusIcon';
export { type StepProps, Steps, type StepsProps } from './Steps';
export { Switcher, type SwitcherProps } from './Switcher';
export { Table, type TableProps } from './Table';
export { Tabs, type TabsProps } from './Tabs';
export { Tag, type TagProps } from './Tag';
export { Timeline, type TimelineItemProps } from './Timeline';
export { Tooltip, type TooltipProps } from './Tooltip';
export { TrendTag, type TrendTagProps } from './TrendTag';
export { isInTextField } from './textFields';
export * from './themeConstants';
export { type ToastOptions, toast } from './toast';
export { Upload, type UploadProps } from './Upload';
export { UserAvatars, type UserAvatarsProps } from './UserAvatars';
export { useColorByName } from './useColorByName';
export { useEscape } from './useEscape';
export { isEcho, useFieldKeys } from './useFieldKeys';
export { useIsInUse } from './useIsInUse';
export { useOutsidePress } from './useOutsidePress';
