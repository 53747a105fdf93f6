export { Menu as CorVaneMenu, type MenuProps as CorVaneMenuProps } from 'antd';
